import { clamp } from 'es-toolkit';
import {
  type DisplayFileEntry,
  type FileStore,
  getCurrentVisibleFiles,
  scrollToFile,
  selectOnly,
  useFileStore,
} from '../state/index.ts';

/** Where the selected file stands in the list, or stood when it vanished from it; -1 before there was any. */
let lastSelectedIndex = -1;

/** Remembers the index of the selected file, so that browsing goes on from there when it is filtered out or removed. */
export function trackSelectedIndex(): () => void {
  let seenFiles: readonly DisplayFileEntry[] | undefined;
  let seenFile: DisplayFileEntry | null = null;
  const follow = (store: FileStore) => {
    const files = getCurrentVisibleFiles(store);
    if (files === seenFiles && store.selectedFile === seenFile) return;
    seenFiles = files;
    seenFile = store.selectedFile;
    const index = indexOfFile(seenFile, files);
    if (index >= 0) lastSelectedIndex = index;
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
  // Another file has moved up to the index of the one that vanished: it is the next one.
  const next = lastSelectedIndex + (step > 0 ? step - 1 : step);
  return lastSelectedIndex >= 0 && next >= 0 && next < files.length ? next : undefined;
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
