import { type DragEvent, type KeyboardEvent, useState } from 'react';
import { inBackground, useFileStore } from '../../state/index.ts';
import { withMoved } from './withMoved.ts';

/** Lets the user drag root folders into another order, or move them with Alt and an arrow key. */
export function useReordering(folders: readonly string[]) {
  const [dragged, setDragged] = useState<string>();
  const [target, setTarget] = useState<string>();
  const end = () => {
    setDragged(undefined);
    setTarget(undefined);
  };

  return (folder: string) => {
    const place = folders.indexOf(folder);
    const from = dragged === undefined ? -1 : folders.indexOf(dragged);
    const wouldMove = from >= 0 && from !== place;
    return {
      draggable: true,
      'data-is-dragged': folder === dragged,
      /** The edge at which the dragged folder will stand. */
      'data-drop-edge': wouldMove && folder === target ? (from < place ? 'below' : 'above') : undefined,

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
        if (wouldMove) saveOrder(withMoved(folders, dragged, folder));
        end();
      },
      onDragEnd: end,

      onKeyDown(event: KeyboardEvent) {
        const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
        const neighbour = step && event.altKey && folders[place + step];
        if (!neighbour) return;
        event.preventDefault();
        saveOrder(withMoved(folders, folder, neighbour));
      },
    };
  };
}

function saveOrder(folders: string[]): void {
  useFileStore.getState().reorderFolders(folders);
  inBackground(window.vexaAPI.saveFolderOrder(folders));
}
