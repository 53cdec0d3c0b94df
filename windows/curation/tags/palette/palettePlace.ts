import { type PointerEvent, useEffect, useRef, useState } from 'react';

const SAVED_UNDER = 'custom-tag-palette-position';

/** Its top left corner in the window, in pixels. */
export interface Place {
  x: number;
  y: number;
}

/** Where the palette is. It is dragged by the part that gets the handlers, which begins at its corner. */
export function usePalettePlace() {
  const [place, setPlace] = useState(() => savedPlace() ?? { x: Math.max(16, innerWidth - 330), y: 98 });
  const grip = useRef<Place>({ x: 0, y: 0 });

  useEffect(() => localStorage.setItem(SAVED_UNDER, JSON.stringify(place)), [place]);

  const grab = ({ currentTarget, target, pointerId, clientX, clientY }: PointerEvent) => {
    if (target instanceof Element && target.closest('button')) return;
    const corner = currentTarget.getBoundingClientRect();
    grip.current = { x: clientX - corner.left, y: clientY - corner.top };
    currentTarget.setPointerCapture(pointerId);
  };
  const drag = ({ currentTarget, pointerId, clientX, clientY }: PointerEvent) => {
    if (!currentTarget.hasPointerCapture(pointerId)) return;
    const wanted = { x: clientX - grip.current.x, y: clientY - grip.current.y };
    setPlace(withinWindow(wanted, innerWidth, innerHeight));
  };
  return { place, dragHandlers: { onPointerDown: grab, onPointerMove: drag } };
}

/** The nearest place at which enough of the palette is in the window. */
export function withinWindow({ x, y }: Place, width: number, height: number): Place {
  return {
    x: Math.max(8, Math.min(width - 280, x)),
    y: Math.max(52, Math.min(height - 120, y)),
  };
}

function savedPlace(): Place | undefined {
  try {
    const saved: unknown = JSON.parse(localStorage.getItem(SAVED_UNDER) ?? '');
    return isPlace(saved) ? saved : undefined;
  } catch {
    return undefined;
  }
}

function isPlace(value: unknown): value is Place {
  return (
    typeof value === 'object' &&
    value !== null &&
    'x' in value &&
    'y' in value &&
    Number.isFinite(value.x) &&
    Number.isFinite(value.y)
  );
}
