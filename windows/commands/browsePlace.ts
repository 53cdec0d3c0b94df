import {
  type DisplayFileEntry,
  type FileStore,
  getCurrentVisibleFiles,
  scrollToFile,
  selectOnly,
  useFileStore,
} from '../state/index.ts';

/** Where the selected file stands in the list, or stood when it vanished from it; -1 before there was any. */
let browsePlace = -1;

/** Remembers the place of the selected file, so that browsing goes on from there when it is filtered out or removed. */
export function followBrowsePlace(): () => void {
  let seenFiles: readonly DisplayFileEntry[] | undefined;
  let seenFile: DisplayFileEntry | null = null;
  const follow = (store: FileStore) => {
    const files = getCurrentVisibleFiles(store);
    if (files === seenFiles && store.selectedFile === seenFile) return;
    seenFiles = files;
    seenFile = store.selectedFile;
    const place = placeOf(seenFile, files);
    if (place >= 0) browsePlace = place;
  };
  follow(useFileStore.getState());
  return useFileStore.subscribe(follow);
}

/** The place in the list to which a step leads; undefined when it leads nowhere. */
export function placeAfterStep(store: FileStore, step: number): number | undefined {
  const files = getCurrentVisibleFiles(store);
  const current = placeOf(store.selectedFile, files);
  if (current >= 0) {
    const next = Math.min(files.length - 1, Math.max(0, current + step));
    return next === current ? undefined : next;
  }
  // Another file has taken the place of the one that vanished: it is the next one.
  const next = browsePlace + (step > 0 ? step - 1 : step);
  return browsePlace >= 0 && next >= 0 && next < files.length ? next : undefined;
}

/** Selects the file at a place of the list, and brings it into view. */
export function selectPlace(store: FileStore, place: number): void {
  const file = getCurrentVisibleFiles(store)[place];
  if (!file) return;
  useFileStore.setState(selectOnly(file));
  scrollToFile(store, file.filePath);
}

function placeOf(file: DisplayFileEntry | null, files: readonly DisplayFileEntry[]): number {
  return file ? files.findIndex(({ filePath }) => filePath === file.filePath) : -1;
}
