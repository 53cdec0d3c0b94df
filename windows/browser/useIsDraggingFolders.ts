import { useEffect, useState } from 'react';
import { mayBringFolders } from './addDroppedFolders.ts';

/** Whether something is just dragged over the window that may be folders. */
export function useIsDraggingFolders(): boolean {
  const [areOver, setAreOver] = useState(false);

  useEffect(() => {
    // Photos dragged out of the grid also count as files, and must not show the hint.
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
    // No dragend fires if the dragged card was removed. Pointer events resume only after a drag.
    on('pointermove', ({ buttons }) => {
      if (buttons === 0) end();
    });
    return () => listeners.abort();
  }, []);

  return areOver;
}
