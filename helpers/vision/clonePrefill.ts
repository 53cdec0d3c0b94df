import { clamp } from 'es-toolkit';
import type { Rectangle } from '../../common/base/rectangle.ts';
import { coveredBounds, intersectionOf } from '../../common/edit/pixelRect.ts';
import type { Repair } from './messages.ts';

/** The picture with its covered pixels cloned, and where the clone reaches. Null when no pixel was cloned. */
export function clonePrefill(repair: Repair): { rgba: Uint8Array; validRect: Rectangle } | null {
  const { clone, coverage, width } = repair;
  if (!clone) return null;
  const rgba = new Uint8Array(repair.rgba);
  const { source, dx, dy, validRect } =
    clone.from === 'pixels'
      ? { source: clone.rgba, dx: 0, dy: 0, validRect: clone.validRect }
      : { source: rgba, ...shiftOf(repair, clone.referenceRect) };
  if (!validRect) return null;

  let hasCopied = false;
  for (let y = validRect.y; y < validRect.y + validRect.h; y++)
    for (let x = validRect.x; x < validRect.x + validRect.w; x++) {
      if (coverage[y * width + x] === 0) continue;
      const to = (y * width + x) * 4;
      const from = ((y - dy) * width + x - dx) * 4;
      for (let channel = 0; channel < 3; channel++) rgba[to + channel] = source[from + channel] ?? 0;
      hasCopied = true;
    }
  return hasCopied ? { rgba, validRect } : null;
}

/**
 * How far the picture is shifted to clone the reference into the mask, from centre to centre, and which part of the
 * frame it then still covers.
 */
function shiftOf({ coverage, width, height }: Repair, reference: Rectangle) {
  const picture = { x: 0, y: 0, w: width, h: height };
  const mask = coveredBounds(coverage, width) ?? picture;
  const dx = Math.round(mask.x + (mask.w - 1) / 2 - centreOf(reference.x, reference.w, width));
  const dy = Math.round(mask.y + (mask.h - 1) / 2 - centreOf(reference.y, reference.h, height));
  return { dx, dy, validRect: intersectionOf(picture, { ...picture, x: dx, y: dy }) };
}

function centreOf(startFraction: number, sizeFraction: number, extent: number): number {
  const start = clamp(Math.round(startFraction * extent), 0, extent);
  return start + Math.max(1, Math.min(Math.round(sizeFraction * extent), extent - start)) / 2;
}
