import { useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { type DisplayFileEntry, type FileStore, useFileStore } from '../state/index.ts';
import { placeInOtherList, placeInSameList } from './layout/changedList.ts';
import type { GridLayout } from './layout/gridLayout.ts';
import type { GridScroll } from './layout/useGridScroll.ts';
import { visibleSelection } from './useVisibleSelection.ts';

type Files = readonly DisplayFileEntry[];

interface Drawn {
  files: Files;
  choice: readonly unknown[];
  rest: number;
}

const NOTHING_DRAWN: Drawn = { files: [], choice: [], rest: 0 };

/** What the user has chosen to see, and in which order. */
const choiceOf = (store: FileStore) => [
  store.activeFolder,
  store.mediaMode,
  store.filters,
  store.sortBy,
  store.sortOrder,
  store.trashMode,
  store.activeTrashUnit,
  store.activeTrashDate,
];

/**
 * A list that the user has chosen shows the selected file, or else begins at its top. While files come to it or go, those
 * in view stay there. All this is known before a card is drawn, so that none is drawn in vain.
 */
export function usePlaceInChangedList(
  files: Files,
  { columnCount, rowCount }: GridLayout,
  scroll: GridScroll,
): void {
  const choice = useFileStore(useShallow(choiceOf));
  const [drawn, setDrawn] = useState(NOTHING_DRAWN);
  const isChosen = choice !== drawn.choice;
  // The grid has not been measured yet.
  if (rowCount === 0) return;
  if (files === drawn.files) {
    if (!isChosen) return;
    setDrawn({ ...drawn, choice });
    // Another folder can hold the same files.
    if (choice[0] !== drawn.choice[0] && !selectedPathAmong(files)) scroll.drawAt(0);
    return;
  }
  const view = { ...scroll.view(), columnCount, files: drawn.files, selectedPath: selectedPathAmong(files) };
  const { offset, rest } = isChosen
    ? placeInOtherList(files, view)
    : placeInSameList(files, view, drawn.rest);
  setDrawn({ files, choice, rest });
  scroll.drawAt(offset);
}

function selectedPathAmong(files: Files): string | undefined {
  const { selectedFile, selectedFiles } = visibleSelection(files);
  return selectedFile?.filePath ?? files.find(({ filePath }) => selectedFiles.has(filePath))?.filePath;
}
