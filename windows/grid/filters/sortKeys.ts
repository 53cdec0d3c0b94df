import type { UiState } from '../../../common/uiState.ts';

type SortKey = UiState['sortBy'];

const SORT_KEYS: readonly SortKey[] = [
  'fileName',
  'date',
  'cameraModel',
  'lens',
  'focalLength',
  'format',
  'resolution',
  'duration',
  'fileSize',
  'fps',
  'rating',
];
const ONLY_OF_CLIPS: readonly SortKey[] = ['duration', 'fps'];

/** What files can be sorted by, in the order of the list. The key that they are sorted by is always among them. */
export function sortKeysFor(mediaMode: UiState['mediaMode'], current: SortKey): readonly SortKey[] {
  return SORT_KEYS.filter((key) => mediaMode !== 'still' || key === current || !ONLY_OF_CLIPS.includes(key));
}
