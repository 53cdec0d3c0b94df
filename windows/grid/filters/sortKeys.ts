import { UI_SORT_FIELDS, type UiSortField, type UiState } from '../../../common/settings/uiState.ts';

const ONLY_OF_CLIPS: readonly UiSortField[] = ['duration', 'fps'];

/** What files can be sorted by, in the order of the list. The key that they are sorted by is always among them. */
export function sortKeysFor(mediaMode: UiState['mediaMode'], current: UiSortField): readonly UiSortField[] {
  return UI_SORT_FIELDS.filter(
    (key) => mediaMode !== 'still' || key === current || !ONLY_OF_CLIPS.includes(key),
  );
}
