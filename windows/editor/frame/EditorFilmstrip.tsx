import type { MouseEvent } from 'react';
import { useFileStore } from '../../state/index.ts';
import { findEntry, ListFilmstrip, pickInFilmstrip } from '../../still/index.ts';
import { openEditStillFile } from '../session/navigation.ts';
import { openMenu } from './EditorMenu.tsx';

export function EditorFilmstrip({ path }: { path: string }) {
  return (
    <ListFilmstrip currentPath={path} skipInitialFollowScroll onPick={pick} onContextMenuFile={openMenuFor} />
  );
}

function pick(path: string, click: MouseEvent): void {
  const file = pickInFilmstrip(path, click);
  if (file) openEditStillFile(file);
}

/** The menu is for the selection when the file is part of one, and else for the file, which is opened first. */
function openMenuFor(path: string, click: MouseEvent): void {
  const store = useFileStore.getState();
  const { selectedFiles } = store;
  if (selectedFiles.size < 2 || !selectedFiles.has(path)) {
    const file = findEntry(store, path);
    // A clip can't be opened here, and the menu would act on another file than the one that was clicked.
    if (file?.mediaType !== 'still') return;
    openEditStillFile(file);
  }
  openMenu('filmstrip', click);
}
