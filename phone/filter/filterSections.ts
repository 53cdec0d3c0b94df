/*
 * Draws the choices of the filter sheet from the draft and redraws them whenever its filters,
 * answer or query change. The plain records from the choice functions become sections, chips and
 * columns, and a tap on one hands its change back to the draft, which leads to the next drawing.
 * Since each drawing replaces the elements, those that can hold focus or a scroll position carry a
 * place name by which their successors are found.
 */
import { sumBy } from 'es-toolkit';
import { box, button, type Child, element, fill, span, swatch } from '../page/elements.ts';
import { watch } from '../page/state.ts';
import {
  type ChipSection,
  type Choice,
  equipmentSections,
  isSearching,
  markSections,
  type Offer,
  type ShotAxis,
  shotAxes,
} from './filterChoices.ts';
import { changeDraft, draft } from './filterDraft.ts';

export const titledSection = (title: string, ...content: Child[]) =>
  element('section', { className: 'filter-section', ariaLabel: title }, element('h3', {}, title), ...content);

export function createChoiceSections(): HTMLElement {
  const sections = box('');
  // Nothing is drawn until there is an answer. A change of the query alone draws again from the
  // same answer, without a request.
  watch(
    () => ({ filters: draft.filters, answer: draft.answer, query: draft.query }),
    ({ answer, ...rest }) =>
      answer && keepingPlaces(sections, () => fill(sections, ...sectionsOf({ ...rest, answer }))),
  );
  return sections;
}

/**
 * Keeps the focus, and how far each part is scrolled, while it is drawn anew. Parts are recognised by their
 * `data-place`.
 */
function keepingPlaces(root: HTMLElement, draw: () => void): void {
  const places = () => [...root.querySelectorAll<HTMLElement>('[data-place]')];
  // Has to be read before drawing, because elements that are taken out of the page lose their
  // focus and scroll position.
  const before = new Map(
    places().map((each) => [
      each.dataset.place,
      { left: each.scrollLeft, top: each.scrollTop, hasFocus: each === document.activeElement },
    ]),
  );
  draw();
  // The places are looked up again, since these are new elements. One that was not there before
  // starts at the top without focus, and one that has gone is skipped.
  for (const each of places()) {
    const { left = 0, top = 0, hasFocus } = before.get(each.dataset.place) ?? {};
    if (left || top) each.scrollTo(left, top);
    // Without `preventScroll` the browser could scroll the chip into view and undo the positions
    // just restored.
    if (hasFocus) each.focus({ preventScroll: true });
  }
}

/**
 * Names must be unique in the sheet and the same from one drawing to the next, or a position would
 * go to the wrong element or be lost.
 */
function placed<Made extends HTMLElement>(place: string, made: Made): Made {
  made.dataset.place = place;
  return made;
}

function sectionsOf(offer: Offer): Child[] {
  const [above, axes, below] = [markSections(offer), shotAxes(offer), equipmentSections(offer)];
  // Counts the rows of the axes, not the axes themselves, because an axis with a chosen value
  // stays during a search even when no row matches.
  const hasNoMatch = above.length + below.length + sumBy(axes, ({ choices }) => choices.length) === 0;
  const emptyText = isSearching(offer.query) ? 'No matching values' : 'No values';
  const board = placed('board', box('shot-board', ...axes.map((axis) => axisColumn(axis, emptyText))));
  return [
    ...above.map(chipSection),
    titledSection('Shot EXIF', axes.length > 0 ? board : span('muted', 'No matching Shot EXIF values')),
    ...below.map(chipSection),
    hasNoMatch && titledSection('Matches', span('muted', 'No matching filter values')),
  ];
}

function chipSection({ title, choices, emptyText }: ChipSection): HTMLElement {
  const chips = choices.map((choice) => choiceButton(title, choice));
  return titledSection(title, chips.length > 0 ? box('chips', ...chips) : span('muted', emptyText));
}

/**
 * The change was worked out when the chip was drawn, from the filter of that moment. This holds
 * because every change of the filter draws the chips anew.
 */
function choiceButton(group: string, { label, isChosen, change, color, count }: Choice): HTMLButtonElement {
  const made = button(
    { ariaPressed: String(isChosen), onclick: () => changeDraft(change) },
    color && swatch(color),
    span('ellipsis', label),
    count !== undefined && span('count', String(count)),
  );
  // The group is part of the name because two fields may have equal labels. A rating of 3 becomes
  // "Rating ★★★".
  return placed(`${group} ${label}`, made);
}

function axisColumn({ field, titles, hasChosen, choices }: ShotAxis, emptyText: string): HTMLElement {
  // An empty list means no restriction on this field. The "All" row and the Clear button share
  // this change.
  const change = { [field]: [] };
  // Adds up the rows that are shown, so during a search it covers the matching values alone.
  const count = sumBy(choices, (choice) => choice.count ?? 0);
  const all = choiceButton(field, { label: `All (${choices.length})`, count, isChosen: !hasChosen, change });
  all.title = 'Match all';
  const rows = choices.map((choice) => choiceButton(field, choice));
  return box(
    'shot-axis',
    box(
      'shot-head',
      box('', box('', titles[0]), element('div', { className: 'muted', lang: 'ja' }, titles[1])),
      button({ disabled: !hasChosen, onclick: () => changeDraft(change) }, 'Clear'),
    ),
    placed(field, box('shot-rows', all, ...rows, rows.length === 0 && span('muted', emptyText))),
  );
}
