/** The filter that is being composed in the sheet. The desktop counts along; only Apply changes the list. */
import { messageOf } from '../../common/base/errors.ts';
import {
  createDefaultRemoteFilters,
  type RemoteLibraryFilter,
  remoteFilterRecord,
} from '../../common/remote/filters.ts';
import type { RemoteFilterAnswer } from '../../common/remote/library.ts';
import { library } from '../library/libraryState.ts';
import { loadFiles } from '../library/loadFiles.ts';
import { preferences } from '../page/preferences.ts';
import { createState, update } from '../page/state.ts';
import { restoreHeaderStatus, showFailure } from '../page/status.ts';
import { createNewestRequest, getJson } from '../server/requests.ts';
import { type FilterChange, filtersQueryValue } from './filterChoices.ts';

interface FilterDraft {
  filters: RemoteLibraryFilter;
  answer: RemoteFilterAnswer | null;
  query: string;
  failure: string | null;
}

export const draft = createState<FilterDraft>({
  filters: createDefaultRemoteFilters(),
  answer: null,
  query: '',
  failure: null,
});

const optionsRequest = createNewestRequest();
/**
 * Together with `optionsRequest` this covers both stages of a refresh: waiting to start, and
 * waiting for the answer.
 */
let timer: ReturnType<typeof setTimeout> | undefined;

/**
 * Starts from the applied filter and the library's last answer, so the sheet has something to show
 * at once. The empty change then asks for fresh counts.
 */
export function beginDraft(): void {
  update(draft, { filters: library.activeFilters, answer: library.filterAnswer, query: '', failure: null });
  changeDraft({});
}

/**
 * Stops the older refresh before touching the filters, since its answer would write older filters
 * over this change. Even without a pause the request waits for a timer, so several changes in a
 * row send one request.
 */
export function changeDraft(change: FilterChange, refreshAfterMs = 0): void {
  stopDraftRefresh();
  update(draft, { filters: remoteFilterRecord.normalize({ ...draft.filters, ...change }) });
  timer = setTimeout(refreshDraftFilterOptions, refreshAfterMs);
}

export function stopDraftRefresh(): void {
  clearTimeout(timer);
  optionsRequest.abort();
}

async function refreshDraftFilterOptions(): Promise<void> {
  const signal = optionsRequest.begin();
  const query = { folder: library.activeFolder, filters: filtersQueryValue(draft.filters) };
  try {
    const answer = await getJson('/api/filter-options', {
      query,
      signal,
      failure: 'Failed to load filter options',
    });
    // The filters of the answer replace those of the draft, so the sheet shows the filter that the
    // counts belong to.
    update(draft, { answer, filters: answer.filters, failure: null });
  } catch (error) {
    // An aborted request was given up on purpose and is no failure. After a real one the previous
    // answer stays, and so do its choices.
    if (!signal.aborted) update(draft, { failure: messageOf(error) || 'Filter options failed' });
  }
}

/**
 * Takes the filter as an argument instead of reading the draft, so that clearing can apply the
 * defaults directly. The loading is not awaited; its failure goes to the status.
 */
export function applyFilters(activeFilters: RemoteLibraryFilter): void {
  update(library, { activeFilters });
  preferences.filters.write(activeFilters);
  restoreHeaderStatus();
  loadFiles().catch(showFailure);
}
