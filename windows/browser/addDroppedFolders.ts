import { isBlockingModalOpen } from '../commands/index.ts';
import { pathsOf } from '../platform/index.ts';
import { inBackground } from '../state/index.ts';
import { addFolders } from './folders/index.ts';

/** Adds folders that are dragged into the window. Returns what ends it. */
export function addDroppedFolders(): () => void {
  const drop = ({ dataTransfer }: DragEvent) => {
    const folders = Array.from(dataTransfer?.items ?? []).flatMap((item) => {
      const file = item.webkitGetAsEntry()?.isDirectory ? item.getAsFile() : null;
      return file ? [file] : [];
    });
    if (folders.length > 0 && !isBlockingModalOpen()) inBackground(pathsOf(folders), addFolders);
  };
  window.addEventListener('drop', drop);
  return () => window.removeEventListener('drop', drop);
}
