import { extensionOf, mediaKindOf } from '../../common/library/mediaKinds.ts';
import { type DisplayFileEntry, type FileStore, useFileStore } from '../state/index.ts';

/** What the commands of the browser work on. Other screens bring a context type of their own. */
export interface CommandContext {
  /** The window's store as it is now. */
  readonly store: FileStore;
  /** The file that viewer and editor open. */
  readonly file: DisplayFileEntry | undefined;
  /** The display paths that a rating, a label or an export is for. */
  readonly targets: readonly string[];
}

/** What the user has selected. A menu that is about something else brings a context of its own. */
export function selectionContext(): CommandContext {
  const store = useFileStore.getState();
  const { selectedFile, selectedFiles } = store;
  const file = selectedFile ?? onlySelected(store);
  return { store, file, targets: selectedFiles.size > 0 ? [...selectedFiles] : pathsOf(selectedFile) };
}

/** Clips are neither edited nor exported. */
export const stillTargets = ({ store, targets }: CommandContext) =>
  targets.filter(
    (path) => mediaKindOf(extensionOf(store.resolveVariantSourcePath(path)))?.mediaType === 'still',
  );

function onlySelected({ files, selectedFiles }: FileStore): DisplayFileEntry | undefined {
  return selectedFiles.size === 1 ? files.find(({ filePath }) => selectedFiles.has(filePath)) : undefined;
}

const pathsOf = (file: DisplayFileEntry | null) => (file ? [file.filePath] : []);
