/*
 * Builds the button that opens the filter sheet, and the sheet itself with its text and date
 * fields, choices, summary and final buttons. Opening copies the applied filter into the draft and
 * from there into the fields; afterwards input flows one way, from the fields to the draft. Apply
 * passes the draft on to the library and Clear passes the defaults, while closing in any other way
 * leaves the list as it was.
 */
import './filterSheet.css';
import { createDefaultRemoteFilters, type RemoteLibraryFilter } from '../../common/remote/filters.ts';
import { library } from '../library/libraryState.ts';
import { bound, box, button, element, icon, span } from '../page/elements.ts';
import { createSheet } from '../page/sheet.ts';
import { update, watch } from '../page/state.ts';
import { filterActiveCount, summaryText } from './filterChoices.ts';
import { applyFilters, beginDraft, changeDraft, draft, stopDraftRefresh } from './filterDraft.ts';
import { createChoiceSections, titledSection } from './filterSections.ts';

/**
 * A pause in typing of this many milliseconds lets the request for new counts go out, so a quickly
 * typed name causes one request instead of one per letter.
 */
const TYPING_PAUSE_MS = 220;
const SEARCH_FIELD = {
  type: 'search',
  autocomplete: 'off',
  autocapitalize: 'off',
  spellcheck: false,
} as const;

/**
 * The sheet is built once, here, and each tap opens the same one. Title, highlight and badge
 * follow the applied filter, not the draft, so they stay unchanged while a filter is being
 * composed.
 */
export function createFilterButton(): HTMLElement {
  const open = createFilterSheet();
  const badge = element('span', { id: 'filterBadge' });
  const opener = button({ id: 'filterButton', ariaLabel: 'Filter', onclick: open }, icon('search'), badge);
  watch(
    () => filterActiveCount(library.activeFilters),
    (count) => {
      opener.title = count > 0 ? `Filter (${count})` : 'Filter';
      opener.classList.toggle('is-lit', count > 0);
      badge.hidden = count === 0;
      // Keeps the badge narrow: 99 is shown as it is, 100 as "99+". The title still gives the
      // exact count.
      badge.textContent = count > 99 ? '99+' : String(count);
    },
  );
  return opener;
}

/** Answers the function that opens it. Its fields are never built anew or written to, so typing is not disturbed. */
function createFilterSheet(): () => void {
  const search = element('input', {
    ...SEARCH_FIELD,
    id: 'filterOptionSearch',
    placeholder: 'Find filter values',
    maxLength: 80,
  });
  const name = element('input', { ...SEARCH_FIELD, placeholder: 'File name', maxLength: 120 });
  const [from, to] = [element('input', { type: 'date' }), element('input', { type: 'date' })];
  // Goes to the draft directly, not through changeDraft, because the search narrows the choices on
  // the page and needs no new counts.
  search.oninput = () => update(draft, { query: search.value });
  name.oninput = () => changeDraft({ fileName: name.value }, TYPING_PAUSE_MS);
  // An emptied date field has the value '', which becomes null, the draft's way of saying that
  // there is no limit.
  from.onchange = () => changeDraft({ dateFrom: from.value || null });
  to.onchange = () => changeDraft({ dateTo: to.value || null });

  const body = element(
    'div',
    { id: 'filterBody', className: 'sheet-body' },
    titledSection(
      'Search',
      field('File name', name),
      box('button-row', field('From', from), field('To', to)),
    ),
    createChoiceSections(),
  );
  // Serves both buttons. Clear leaves the draft as it is, since the next opening fills it anew
  // from the applied filter.
  const finish = (filters: RemoteLibraryFilter) => {
    sheet.close();
    applyFilters(filters);
  };
  const buttons = box(
    'button-row filter-buttons',
    button({ onclick: () => finish(createDefaultRemoteFilters()) }, 'Clear'),
    button({ className: 'primary', onclick: () => finish(draft.filters) }, 'Apply'),
  );
  const sheet = createSheet(
    'filter-sheet',
    'Filter',
    box('filter-head', createSummary(), search),
    body,
    buttons,
  );
  sheet.id = 'filterSheet';
  // Tied to the close event, so a waiting or running refresh also ends when the sheet is dismissed
  // without either button.
  sheet.onclose = stopDraftRefresh;

  return () => {
    // Has to come first, since the fields below are filled from the draft, which may still hold
    // what was left at the last closing.
    beginDraft();
    search.value = '';
    name.value = draft.filters.fileName;
    from.value = draft.filters.dateFrom ?? '';
    to.value = draft.filters.dateTo ?? '';
    sheet.showModal();
    // Follows showModal, because the content of a closed dialog has no layout and cannot be
    // scrolled.
    body.scrollTo(0, 0);
  };
}

const field = (label: string, input: HTMLInputElement) =>
  element('label', { className: 'filter-field' }, span('muted', label), input);

/**
 * A failure takes the place of the counts until an answer arrives. The number of chosen filters
 * comes from the draft and the photo counts from the last answer, so the first may run ahead while
 * a request is under way.
 */
function createSummary(): HTMLElement {
  return bound(element('p', { id: 'filterResultCount' }), () => {
    const { filters, answer, failure } = draft;
    const summary = answer ? summaryText(filters, answer.filteredCount, answer.totalCount) : 'All photos';
    return { textContent: failure ?? summary, className: failure ? 'is-failure' : 'muted' };
  });
}
