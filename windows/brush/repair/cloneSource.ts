import { clamp } from 'es-toolkit';
import type { Rectangle } from '../../../common/base/rectangle.ts';
import type { Size } from '../../../common/base/size.ts';
import type { BrushRepairInpaintRequest } from '../../../common/edit/brushRepair.ts';
import { intersectionOf, type PixelRect } from '../../../common/edit/pixelRect.ts';
import type { BasePixels } from './basePixels.ts';
import { cropRgba } from './pixels.ts';

interface CloneOffset {
  dx: number;
  dy: number;
}

/** In pixels, from the centre of the reference, given in fractions of the source, to the centre of the paint. */
export function cloneOffsetOf(
  painted: PixelRect,
  reference: Rectangle,
  { width, height }: Size,
): CloneOffset {
  return {
    dx: Math.round(painted.x + (painted.w - 1) / 2 - centreOf(reference.x, reference.w, width)),
    dy: Math.round(painted.y + (painted.h - 1) / 2 - centreOf(reference.y, reference.h, height)),
  };
}

/** The centre of the part that lies inside the source, which is at least one pixel long. */
function centreOf(start: number, size: number, extent: number): number {
  const pixelAt = (fraction: number) => Math.round(clamp(fraction, 0, 1) * extent);
  const [from, to] = [pixelAt(start), pixelAt(start + size)];
  return to > from ? (from + to) / 2 : Math.min(from, extent - 1) + 0.5;
}

export type AlignedCloneSource = Pick<BrushRepairInpaintRequest, 'cloneSourceRgba' | 'cloneSourceValidRect'>;

/** What each pixel of `target` is to show. Nothing when all of that lies outside the picture. */
export function buildAlignedCloneSource(
  picture: BasePixels,
  target: PixelRect,
  { dx, dy }: CloneOffset,
): AlignedCloneSource {
  const wanted = { ...target, x: target.x - dx, y: target.y - dy };
  const inside = intersectionOf(wanted, { x: 0, y: 0, w: picture.width, h: picture.height });
  if (!inside) return {};
  return {
    cloneSourceRgba: cropRgba({ rect: inside, rgba: picture.read(inside) }, wanted).rgba,
    cloneSourceValidRect: { ...inside, x: inside.x - wanted.x, y: inside.y - wanted.y },
  };
}
