/*
 * Paints rectangles into a PNG mask, and wraps such masks in the JSON from which a brush repair
 * takes its regions.
 */
import type { Rectangle } from '../../../common/base/rectangle.ts';
import type { Size } from '../../../common/base/size.ts';

/** A mask as it is stored, with these rectangles painted. */
export async function maskPngOf({ width, height }: Size, painted: readonly Rectangle[]): Promise<string> {
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('There is no drawing surface');
  context.fillStyle = 'red';
  for (const { x, y, w, h } of painted) context.fillRect(x, y, w, h);
  // Plain base64 without the prefix of a data URL. What was not painted stays transparent.
  return (await (await context.canvas.convertToBlob()).bytes()).toBase64();
}

export function cropJsonOf(regions: readonly { maskPng: string }[]): string {
  return JSON.stringify({
    brushRepair: { regions: regions.map((region, index) => ({ id: `r${index}`, ...region })) },
  });
}
