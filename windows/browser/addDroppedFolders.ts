import { isPackage } from '../../common/library/packages.ts';
import { isBlockingModalOpen } from '../commands/index.ts';
import { pathsOf } from '../platform/index.ts';
import { inBackground, useFileStore } from '../state/index.ts';
import { addFolders, canAddFolders } from './folders/index.ts';

/** Folders can't be distinguished from files until they are dropped. */
export const mayBringFolders = ({ dataTransfer }: DragEvent) =>
  dataTransfer?.types.includes('Files') === true && !isBlockingModalOpen();

/** Adds folders that are dragged into the window. Returns its cleanup. */
export function addDroppedFolders(): () => void {
  const allow = (event: DragEvent) => {
    if (event.dataTransfer && mayBringFolders(event) && canAddFolders(useFileStore.getState()))
      event.dataTransfer.dropEffect = 'copy';
  };
  const take = ({ dataTransfer }: DragEvent) => {
    const folders = Array.from(dataTransfer?.items ?? []).flatMap((item) => {
      const folder = item.webkitGetAsEntry()?.isDirectory ? item.getAsFile() : null;
      return folder && !isPackage(folder.name) ? [folder] : [];
    });
    if (folders.length > 0) inBackground(pathsOf(folders), addFolders);
  };
  window.addEventListener('dragover', allow);
  window.addEventListener('drop', take);
  return () => {
    window.removeEventListener('dragover', allow);
    window.removeEventListener('drop', take);
  };
}
