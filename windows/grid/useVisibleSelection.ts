import { useEffect } from 'react';
import { type DisplayFileEntry, type FileStore, useFileStore } from '../state/index.ts';

type Selected = Pick<FileStore, 'selectedFile' | 'selectedFiles'>;

/** A selection that a search or filter has hidden as a whole, and the folder in which it was made. */
let hidden: (Selected & Pick<FileStore, 'activeFolder'>) | undefined;

/**
 * Nobody works on files that they don't see: what leaves the list leaves the selection. It is selected again when it
 * comes back, unless the user has gone on meanwhile.
 */
export function useVisibleSelection(files: readonly DisplayFileEntry[]): void {
  useEffect(() => {
    const store = useFileStore.getState();
    // The selection of the last run stays until the list is there.
    if (store.pendingSelectedFilePath !== null) return;
    const { activeFolder, selectedFile, selectedFiles } = store;
    const visible = visibleSelection(files);
    if (isEmpty(visible) && !isEmpty(store)) hidden = { activeFolder, selectedFile, selectedFiles };
    useFileStore.setState(visible);
  }, [files]);

  useEffect(
    () =>
      useFileStore.subscribe((store) => {
        if (!isEmpty(store) || store.activeFolder !== hidden?.activeFolder) hidden = undefined;
      }),
    [],
  );
}

/** What is selected once these files are listed. */
export function visibleSelection(files: readonly DisplayFileEntry[]): Selected {
  const { activeFolder, selectedFile, selectedFiles } = useFileStore.getState();
  const now = { selectedFile, selectedFiles };
  const before = isEmpty(now) && hidden?.activeFolder === activeFolder ? hidden : now;
  const { selectedFile: file, selectedFiles: others } = { ...before, ...selectionAmong(files, before) };
  return { selectedFile: file, selectedFiles: others };
}

const isEmpty = ({ selectedFile, selectedFiles }: Selected) => !selectedFile && selectedFiles.size === 0;

/** The same selection without files that aren't listed. The top of a stack stands in for its hidden members. */
export function selectionAmong(
  files: readonly DisplayFileEntry[],
  { selectedFile, selectedFiles }: Selected,
): Partial<Selected> {
  const selected = new Set(selectedFiles);
  if (selectedFile) selected.add(selectedFile.filePath);
  if (selected.size === 0) return {};

  const shown = entriesShowing(selected, files);
  const paths = new Set([...selectedFiles].flatMap((path) => shown.get(path)?.filePath ?? []));
  const current = selectedFile && (shown.get(selectedFile.filePath) ?? null);
  // An edit variant can be renamed while it is selected.
  const isSame = current?.filePath === selectedFile?.filePath && current?.fileName === selectedFile?.fileName;
  return {
    ...(!haveSamePaths(paths, selectedFiles) && { selectedFiles: paths }),
    ...(!isSame && { selectedFile: current }),
  };
}

/** For each path the entry that shows it: its own, or the top of the stack that hides it. */
export function entriesShowing(paths: ReadonlySet<string>, files: readonly DisplayFileEntry[]) {
  const shown = new Map<string, DisplayFileEntry>();
  for (const file of files) {
    const members = file.stackInfo?.isTop ? file.stackInfo.memberFilePaths : [];
    for (const member of members) if (paths.has(member) && !shown.has(member)) shown.set(member, file);
    if (paths.has(file.filePath)) shown.set(file.filePath, file);
  }
  return shown;
}

function haveSamePaths(some: ReadonlySet<string>, others: ReadonlySet<string>): boolean {
  return some.size === others.size && [...some].every((path) => others.has(path));
}
