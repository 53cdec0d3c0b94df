import { useEffect, useState } from 'react';
import { mayBringFolders } from './addDroppedFolders.ts';

/** Whether something is just dragged over the window that may be folders. */
export function useFoldersOver(): boolean {
  const [areOver, setAreOver] = useState(false);

  useEffect(() => {
    // Photographs that leave the grid are files like any other, and nothing to add.
    let isFromHere = false;
    const end = () => {
      isFromHere = false;
      setAreOver(false);
    };
    const listeners = new AbortController();
    const on = <Type extends keyof WindowEventMap>(
      type: Type,
      react: (event: WindowEventMap[Type]) => void,
    ) => window.addEventListener(type, react, { signal: listeners.signal });

    on('dragstart', () => {
      isFromHere = true;
    });
    on('dragover', (event) => setAreOver(!isFromHere && mayBringFolders(event)));
    on('dragleave', ({ relatedTarget }) => {
      if (!relatedTarget) end();
    });
    on('drop', end);
    // A drag ends in silence where the card under it has just gone. No pointer moves before it has ended.
    on('pointermove', ({ buttons }) => {
      if (buttons === 0) end();
    });
    return () => listeners.abort();
  }, []);

  return areOver;
}
