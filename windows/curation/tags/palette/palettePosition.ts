import { clamp } from 'es-toolkit';
import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { parseJson } from '../../../../common/base/json.ts';

const STORAGE_KEY = 'custom-tag-palette-position';

/** The palette's top left corner in the window, in pixels. */
export interface Position {
  x: number;
  y: number;
}

/**
 * The palette's position, and the handlers for the part by which it is dragged. That part must begin at the palette's
 * top left corner.
 */
export function usePalettePosition() {
  const [position, setPosition] = useState(() => savedPosition() ?? firstPosition());
  const grip = useRef<Position>({ x: 0, y: 0 });

  useEffect(() => localStorage.setItem(STORAGE_KEY, JSON.stringify(position)), [position]);

  const grab = ({ currentTarget, target, pointerId, clientX, clientY }: PointerEvent) => {
    if (target instanceof Element && target.closest('button')) return;
    const corner = currentTarget.getBoundingClientRect();
    grip.current = { x: clientX - corner.left, y: clientY - corner.top };
    currentTarget.setPointerCapture(pointerId);
  };
  const drag = ({ currentTarget, pointerId, clientX, clientY }: PointerEvent) => {
    if (!currentTarget.hasPointerCapture(pointerId)) return;
    const wanted = { x: clientX - grip.current.x, y: clientY - grip.current.y };
    setPosition(withinWindow(wanted, innerWidth, innerHeight));
  };
  return { position, dragHandlers: { onPointerDown: grab, onPointerMove: drag } };
}

/** The nearest position at which enough of the palette is in the window. */
export function withinWindow({ x, y }: Position, width: number, height: number): Position {
  return {
    x: clamp(x, 8, Math.max(8, width - 280)),
    y: clamp(y, 52, Math.max(52, height - 120)),
  };
}

/** At the lower right of the pictures, with room to grow: there it covers neither the details nor the first row. */
function firstPosition(): Position {
  const { right = innerWidth, bottom = innerHeight } =
    document.querySelector('main')?.getBoundingClientRect() ?? {};
  return { x: Math.max(16, right - 330), y: Math.max(98, bottom - 380) };
}

function savedPosition(): Position | undefined {
  const saved = parseJson(localStorage.getItem(STORAGE_KEY));
  return isPosition(saved) ? saved : undefined;
}

function isPosition(value: unknown): value is Position {
  return (
    typeof value === 'object' &&
    value !== null &&
    'x' in value &&
    'y' in value &&
    Number.isFinite(value.x) &&
    Number.isFinite(value.y)
  );
}
