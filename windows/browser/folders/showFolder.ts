import { NOTHING_SELECTED, useFileStore } from '../../state/index.ts';

const WHOLE_TRASH = { activeTrashUnit: null, activeTrashDate: null };

/** Shows a root folder, or everything. */
export function showRootFolder(activeFolder: string | null): void {
  useFileStore.setState({ trashMode: false, activeFolder, ...WHOLE_TRASH, ...NOTHING_SELECTED });
}

/** Shows a part of a root folder. What is selected stays so. */
export function showSubfolder(activeFolder: string): void {
  useFileStore.setState({ trashMode: false, activeFolder, ...WHOLE_TRASH });
}

export function showTrash(): void {
  useFileStore.setState({
    trashMode: true,
    activeFolder: '__trash__',
    ...WHOLE_TRASH,
    ...NOTHING_SELECTED,
  });
  void useFileStore.getState().loadTrashData();
}
