import type { Point, Rectangle } from 'electron';
import type { Size } from '../../common/base/size.ts';

/** Without a position, the system places the window. */
export interface Placement extends Size {
  readonly x?: number;
  readonly y?: number;
}

/**
 * Where a window opens again. A position whose centre lies on none of today's displays is dropped: the
 * display that the window stood on may be gone. `workAreas` are the displays without bars and docks.
 */
export function clampWindowToVisibleArea(
  stored: unknown,
  defaultSize: Size,
  workAreas: Rectangle[],
): Placement {
  const { x, y, width, height }: Partial<Record<keyof Rectangle, unknown>> = stored ?? {};
  if (!isLength(width) || !isLength(height)) return defaultSize;
  if (!isNumber(x) || !isNumber(y)) return { width, height };

  const bounds = { x, y, width, height };
  return isVisible(bounds, workAreas) ? bounds : { width, height };
}

/** Whether the centre of a window lies on one of the displays. */
export function isVisible(bounds: Rectangle, workAreas: Rectangle[]): boolean {
  const { x, y } = centreOf(bounds);
  return workAreas.some(
    (area) => x >= area.x && x < area.x + area.width && y >= area.y && y < area.y + area.height,
  );
}

export const centreOf = ({ x, y, width, height }: Rectangle): Point => ({
  x: x + Math.floor(width / 2),
  y: y + Math.floor(height / 2),
});

const isNumber = (value: unknown) => typeof value === 'number';
const isLength = (value: unknown): value is number => isNumber(value) && value > 0;
