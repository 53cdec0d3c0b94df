/** What dragging the crop frame or one of its handles makes of it. All lengths are fractions of the whole picture. */
import { clamp } from 'es-toolkit';
import {
  CROP_HANDLES,
  type CropHandle,
  type CropRect,
  cropRectFromCenter,
} from '../../../common/edit/crop.ts';
import type { Point } from '../../../common/edit/matrix.ts';
import type { PixelSize } from '../../../common/metadata/pixelSize.ts';

const MIN_SIDE = 0.05;

export type CropGrip = CropHandle | 'move';

interface DraggedCrop {
  cropRect: CropRect;
  /** Where the crop size slider goes; missing where it stays. */
  cropSize?: number;
}

export function dragCrop(start: CropRect, grip: CropGrip, moved: Point, ratio: number | null): DraggedCrop {
  const handle = CROP_HANDLES.find(({ name }) => name === grip);
  if (!handle) {
    const x = clamp(start.x + moved.x, 0, 1 - start.w);
    return { cropRect: { ...start, x, y: clamp(start.y + moved.y, 0, 1 - start.h) } };
  }
  const isCorner = handle.x !== 0.5 && handle.y !== 0.5;
  const across = dragSide(start.x, start.w, handle.x, moved.x, isCorner);
  const down = dragSide(start.y, start.h, handle.y, moved.y, isCorner);
  const { w, h } = ratio ? inShape(across, down, ratio) : { w: across.length, h: down.length };
  const cropRect = cropRectFromCenter(middleOf(across, w), middleOf(down, h), w, h);
  return { cropRect, cropSize: cropSizeOf(cropRect, ratio) };
}

/**
 * One direction of a dragged frame. It grows from `anchor` forwards (1), backwards (-1) or, not dragged, both ways (0).
 */
interface Side {
  anchor: number;
  direction: number;
  length: number;
}

/** `place` is that of the handle: 0 at the beginning of the side, 1 at its end. */
function dragSide(from: number, length: number, place: number, moved: number, mayFlip: boolean): Side {
  const anchor = from + (1 - place) * length;
  if (place === 0.5) return { anchor, direction: 0, length };
  const reach = clamp(from + place * length + moved, 0, 1) - anchor;
  const direction = (mayFlip && Math.sign(reach)) || 2 * place - 1;
  return { anchor, direction, length: Math.max(MIN_SIDE, reach * direction) };
}

const middleOf = ({ anchor, direction }: Side, length: number) => anchor + (direction * length) / 2;

/**
 * The largest frame of this ratio within the dragged sides. It stops growing where it would no longer fit the picture.
 */
function inShape(across: Side, down: Side, ratio: number): PixelSize {
  const room = ({ direction, length }: Side) => (direction === 0 ? 1 : length);
  const wanted = Math.min(room(across), room(down) * ratio);
  const w = Math.min(Math.max(wanted, MIN_SIDE, MIN_SIDE * ratio), 1, ratio);
  return { w, h: w / ratio };
}

/** In percent of the largest frame of the shape. */
function cropSizeOf({ w, h }: CropRect, ratio: number | null): number {
  const shape = ratio ?? 1;
  return Math.round(Math.max(w / Math.min(1, shape), h / Math.min(1, 1 / shape)) * 100);
}
