import { type DragEvent, type KeyboardEvent, useState } from 'react';
import { inBackground, useFileStore } from '../../state/index.ts';

/** Lets the user drag root folders into another order, or move them with Alt and an arrow key. */
export function useReordering(folders: readonly string[]) {
  const [dragged, setDragged] = useState<string>();
  const [target, setTarget] = useState<string>();
  const end = () => {
    setDragged(undefined);
    setTarget(undefined);
  };

  return (folder: string) => {
    const index = folders.indexOf(folder);
    const from = dragged === undefined ? -1 : folders.indexOf(dragged);
    const wouldMove = from >= 0 && from !== index;
    return {
      draggable: true,
      'data-is-dragged': folder === dragged,
      /** The edge at which the dragged folder will stand. */
      'data-drop-edge': wouldMove && folder === target ? (from < index ? 'below' : 'above') : undefined,

      onDragStart(event: DragEvent) {
        event.dataTransfer.effectAllowed = 'move';
        setDragged(folder);
      },
      onDragOver(event: DragEvent) {
        if (dragged === undefined) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = 'move';
        setTarget(folder);
      },
      onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
        if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setTarget(undefined);
      },
      onDrop(event: DragEvent) {
        if (dragged === undefined) return;
        event.preventDefault();
        if (wouldMove) saveOrder(moveFolder(folders, dragged, folder));
        end();
      },
      onDragEnd: end,

      onKeyDown(event: KeyboardEvent) {
        const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
        const neighbour = step && event.altKey && folders[index + step];
        // In the field for a folder's label, these keys move the cursor.
        if (!neighbour || event.target instanceof HTMLInputElement) return;
        event.preventDefault();
        saveOrder(moveFolder(folders, folder, neighbour));
      },
    };
  };
}

function saveOrder(folders: string[]): void {
  useFileStore.getState().reorderFolders(folders);
  inBackground(window.vexaAPI.saveFolderOrder(folders));
}

/** Moves a folder to the index of another: after it when moving down, before it when moving up. */
export function moveFolder(folders: readonly string[], moved: string, target: string): string[] {
  return folders.filter((folder) => folder !== moved).toSpliced(folders.indexOf(target), 0, moved);
}
