import { clamp } from 'es-toolkit';
import { type CropHandle, type CropRect, insideFrame } from '../../common/edit/crop.ts';
import type { Point } from '../../common/edit/matrix.ts';

/** Like everything here, in fractions of the frame. */
const MIN_SIDE = 0.05;

/** One direction of a drag: the edge that stays, which way the other lies from it, and how far it can go. */
interface Axis {
  anchor: number;
  sign: 1 | -1;
  length: number;
  room: number;
}

function axisOf(start: number, length: number, movesStart: boolean, moved: number): Axis {
  return movesStart
    ? { anchor: start + length, sign: -1, length: length - moved, room: start + length }
    : { anchor: start, sign: 1, length: length + moved, room: 1 - start };
}

const startOf = ({ anchor, sign }: Axis, length: number) => (sign > 0 ? anchor : anchor - length);

const transposed = ({ x, y, w, h }: CropRect): CropRect => ({ x: y, y: x, w: h, h: w });

/**
 * `ratio` is width to height, or null for any shape. The rectangle never flips, even when a handle is dragged past the
 * opposite one.
 */
export function resizeCropRectFromDrag(
  start: CropRect,
  handle: CropHandle,
  moved: Point,
  ratio: number | null,
): CropRect {
  const across = axisOf(start.x, start.w, handle.includes('w'), moved.x);
  const down = axisOf(start.y, start.h, handle.includes('n'), moved.y);
  if (handle === 'e' || handle === 'w') return insideFrame(bySide(start, across, ratio));
  if (handle.length === 2) return insideFrame(byCorner(across, down, ratio));
  return insideFrame(transposed(bySide(transposed(start), down, ratio && 1 / ratio)));
}

/** Moves the left or the right side. With a ratio the height changes too, by as much at the top as at the bottom. */
function bySide({ y, h }: CropRect, across: Axis, ratio: number | null): CropRect {
  const middle = y + h / 2;
  const room = ratio ? Math.min(across.room, 2 * Math.min(middle, 1 - middle) * ratio) : across.room;
  const width = clamp(across.length, MIN_SIDE, room);
  const height = ratio ? width / ratio : h;
  return { x: startOf(across, width), y: middle - height / 2, w: width, h: height };
}

function byCorner(across: Axis, down: Axis, ratio: number | null): CropRect {
  const width = clamp(across.length, MIN_SIDE, across.room);
  const height = clamp(down.length, MIN_SIDE, down.room);
  const w = ratio ? Math.min(width, height * ratio) : width;
  const h = ratio ? w / ratio : height;
  return { x: startOf(across, w), y: startOf(down, h), w, h };
}
