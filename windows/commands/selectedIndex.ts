import { clamp } from 'es-toolkit';
import { haveSameItems } from '../../common/base/memoize.ts';
import {
  type DisplayFileEntry,
  type FileStore,
  getCurrentVisibleFiles,
  listCriteriaOf,
  scrollToFile,
  selectOnly,
  useFileStore,
} from '../state/index.ts';

/**
 * The index of the selected file in the list, or the last one that it had before it left the list; -1 while no file of
 * this list has been selected.
 */
let lastSelectedIndex = -1;

/** Remembers the index of the selected file, so that browsing goes on from there when it leaves the list. */
export function trackSelectedIndex(): () => void {
  let seen: readonly unknown[] = [];
  let seenCriteria: readonly unknown[] = [];
  const follow = (store: FileStore) => {
    const files = getCurrentVisibleFiles(store);
    const criteria = listCriteriaOf(store);
    const isOtherList = !haveSameItems(criteria, seenCriteria);
    if (!isOtherList && haveSameItems([files, store.selectedFile], seen)) return;
    seen = [files, store.selectedFile];
    seenCriteria = criteria;
    const index = indexOfFile(store.selectedFile, files);
    if (index >= 0 || isOtherList) lastSelectedIndex = index;
  };
  follow(useFileStore.getState());
  return useFileStore.subscribe(follow);
}

/** The index in the list to which a step leads; undefined when it leads nowhere. */
export function indexAfterStep(store: FileStore, step: number): number | undefined {
  const files = getCurrentVisibleFiles(store);
  const current = indexOfFile(store.selectedFile, files);
  if (current >= 0) {
    const next = clamp(current + step, 0, files.length - 1);
    return next === current ? undefined : next;
  }
  if (lastSelectedIndex < 0) return firstIndexInView(store, files);
  // The file that followed the vanished one has moved up to its index, so a step forward ends there.
  const next = Math.min(lastSelectedIndex, files.length) + (step > 0 ? step - 1 : step);
  return files[next] && next;
}

/** The index of the first file in view. A top row that is mostly scrolled past doesn't count. */
function firstIndexInView(store: FileStore, files: readonly DisplayFileEntry[]): number | undefined {
  const { gridScrollAnchorFilePath, gridScrollOffsetRatio, gridColumnCount } = store;
  const anchor = files.findIndex(({ filePath }) => filePath === gridScrollAnchorFilePath);
  const index = Math.max(0, anchor) + Math.round(gridScrollOffsetRatio) * gridColumnCount;
  return files.length > 0 ? Math.min(index, files.length - 1) : undefined;
}

/** Selects the file at an index of the list, and brings it into view. */
export function selectIndex(store: FileStore, index: number): void {
  const file = getCurrentVisibleFiles(store)[index];
  if (!file) return;
  useFileStore.setState(selectOnly(file));
  scrollToFile(store, file.filePath);
}

function indexOfFile(file: DisplayFileEntry | null, files: readonly DisplayFileEntry[]): number {
  return file ? files.findIndex(({ filePath }) => filePath === file.filePath) : -1;
}
