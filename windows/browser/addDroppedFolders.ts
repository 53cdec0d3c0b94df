import { isBlockingModalOpen } from '../commands/index.ts';
import { pathsOf } from '../platform/index.ts';
import { inBackground } from '../state/index.ts';
import { addFolders } from './folders/index.ts';

/** Adds folders that are dragged into the window. Returns what ends it. */
export function addDroppedFolders(): () => void {
  const allow = ({ dataTransfer }: DragEvent) => {
    // Only the drop itself tells folders from files.
    if (dataTransfer?.types.includes('Files') && !isBlockingModalOpen()) dataTransfer.dropEffect = 'copy';
  };
  const take = ({ dataTransfer }: DragEvent) => {
    const folders = Array.from(dataTransfer?.items ?? []).flatMap((item) => {
      const folder = item.webkitGetAsEntry()?.isDirectory ? item.getAsFile() : null;
      return folder ? [folder] : [];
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
