// How viewer and editor move through the list.
import { createMemoizer } from '../../common/base/memoize.ts';
import {
  type DisplayFileEntry,
  type FileStore,
  getCurrentVisibleFiles,
  scrollToFile,
  selectOnly,
  useFileStore,
} from '../state/index.ts';

type Files = readonly DisplayFileEntry[];

const indexes = createMemoizer<number>();

/** -1 for a path that isn't listed. Quick enough for a selector. */
export const indexOfPath = (files: Files, path: string | null) =>
  indexes([files, path], () => files.findIndex(({ filePath }) => filePath === path));

/** Only the list has entries for edit variants, and only the library for what a filter hides. */
export function findEntry(store: FileStore, path: string): DisplayFileEntry | undefined {
  const listed = getCurrentVisibleFiles(store);
  return listed[indexOfPath(listed, path)] ?? store.files.find(({ filePath }) => filePath === path);
}

/** Where `stepTarget` last found the shown still, which may have left the list since. */
let lastShownIndex = -1;

/** The entry to which a step leads. From a still that has left the list, the next is the one that took its place. */
export function stepTarget(
  files: Files,
  path: string,
  direction: -1 | 1,
  { skipsClips = false } = {},
): DisplayFileEntry | undefined {
  const index = indexOfPath(files, path);
  if (index >= 0) lastShownIndex = index;
  if (lastShownIndex < 0) return undefined;
  const isListed = files[lastShownIndex]?.filePath === path;
  let target =
    isListed || direction < 0 ? Math.min(lastShownIndex, files.length) + direction : lastShownIndex;
  while (skipsClips && files[target]?.mediaType === 'movie') target += direction;
  return files[target];
}

/** Shows an entry in this window, also where stills usually open in the preview window. The grid follows. */
export function showStill(file: DisplayFileEntry): void {
  const { filePath } = file;
  useFileStore.setState({ stillPreviewPath: filePath, ...selectOnly(file), lastClickedFilePath: filePath });
  scrollToFile(useFileStore.getState(), filePath);
}

/** Shift and Command or Control change the selection. A plain click answers the entry to show. */
export function pickInFilmstrip(
  path: string,
  { shiftKey, metaKey, ctrlKey }: Pick<MouseEvent, 'shiftKey' | 'metaKey' | 'ctrlKey'>,
): DisplayFileEntry | undefined {
  const store = useFileStore.getState();
  const files = getCurrentVisibleFiles(store);
  const file = files[indexOfPath(files, path)];
  if (!file) return undefined;
  if (shiftKey) store.setRangeSelection(path, files);
  else if (metaKey || ctrlKey) store.toggleFileSelection(path);
  else return file;
  return undefined;
}
