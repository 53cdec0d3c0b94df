import type { MouseEvent as ReactMouseEvent } from 'react';
import type { Point } from '../../../common/edit/matrix.ts';

let endRunningDrag: (() => void) | undefined;

/**
 * Follows a press of the primary button anywhere in and beyond the window, until it is released. `onMove` gets the
 * distance from the press.
 */
export function followDrag(press: ReactMouseEvent, onMove: (moved: Point) => void, onEnd?: () => void): void {
  endDrag();
  const listening = new AbortController();
  const { signal } = listening;
  const { clientX, clientY } = press;
  const move = (event: MouseEvent) => {
    // The release may have happened where the window didn't hear of it.
    if (event.buttons === 1) onMove({ x: event.clientX - clientX, y: event.clientY - clientY });
    else endDrag();
  };
  window.addEventListener('mousemove', move, { signal });
  window.addEventListener('mouseup', endDrag, { signal });
  endRunningDrag = () => {
    listening.abort();
    onEnd?.();
  };
}

/** A drag must not go on in the next still. */
export function endDrag(): void {
  const end = endRunningDrag;
  endRunningDrag = undefined;
  end?.();
}
