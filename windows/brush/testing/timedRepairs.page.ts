// Runs in a page: times repairs of a picture of 45 megapixels, in seconds.
import { range } from 'es-toolkit';
import type { PixelRect } from '../../../common/edit/pixelRect.ts';
import { decodeMask, encodeMask } from '../masks/maskCodec.ts';
import { applyBrushRepairToSource } from '../repair/applyBrushRepairToSource.ts';
import { basePixelsOf } from '../repair/basePixels.ts';
import { EMPTY_MASK, withCoverage } from '../repair/regionMask.ts';
import { repairRegions } from '../repair/repairRegions.ts';
import { cropJsonOf, maskPngOf } from './storedMasks.ts';

const SIZE = { width: 8256, height: 5504 };

const dabAt = (x: number, y: number): PixelRect => ({ x, y, w: 48, h: 48 });

const maskOf = (dabs: PixelRect[]) =>
  withCoverage(
    EMPTY_MASK,
    dabs.map((rect) => ({ rect, bytes: new Uint8Array(rect.w * rect.h).fill(255) })),
  );

async function secondsToRepair(dabs: PixelRect[]): Promise<number> {
  // Three samples of 16 bits make six bytes a pixel, about 273 MB in all. They are allocated
  // before the clock starts, whereas building the mask counts towards the time.
  const source = { ...SIZE, pixelData: new Uint8Array(SIZE.width * SIZE.height * 6).fill(120) };
  const start = performance.now();
  const regions = [{ mask: maskOf(dabs), referenceRect: null }];
  await repairRegions(basePixelsOf(source), regions, {
    inpaint: window.vexaAPI.brushRepairInpaint,
    // A skipped crop would make the repair look faster than it is, so it ends the run instead.
    onSkipped: (problem) => {
      throw new Error(problem);
    },
  });
  return (performance.now() - start) / 1000;
}

export const tenMasks = () =>
  range(10).map((index) => encodeMask(maskOf([dabAt(index * 800, 200), dabAt(index * 800, 5000)]), SIZE));

/**
 * Decodes one mask after the other, so the result is the sum for all of them.
 */
export async function secondsToRead(maskPngs: string[]): Promise<number> {
  const start = performance.now();
  for (const maskPng of maskPngs) await decodeMask(maskPng, SIZE);
  return (performance.now() - start) / 1000;
}

/**
 * The dabs are 48 wide and 12 apart, so they overlap into one stroke. The last starts at (8148,
 * 5432) and still fits into the picture.
 */
export const strokeFromCornerToCorner = () =>
  secondsToRepair(range(680).map((step) => dabAt(step * 12, step * 8)));

/** In a JPEG, from the stored mask, as an export does it. */
export async function twentyStoredSpots(): Promise<number> {
  const spots = range(20).map((index) => dabAt(200 + (index % 5) * 1900, 200 + Math.floor(index / 5) * 1700));
  const cropJson = cropJsonOf([{ maskPng: await maskPngOf(SIZE, spots) }]);
  const image = await jpegImage();
  const start = performance.now();
  const patches = await applyBrushRepairToSource(image, cropJson, { purpose: 'export' });
  // A spot of 48 with 32 pixels of padding on each side gives a crop of 112 by 112, within the
  // limit of 128 by 128. Spots merged into larger crops would give a time for different work.
  if (patches.length !== 20 || patches.some(({ rect }) => rect.w * rect.h > 128 ** 2))
    throw new Error('The spots were not repaired in twenty small crops');
  return (performance.now() - start) / 1000;
}

async function jpegImage(): Promise<HTMLImageElement> {
  const canvas = new OffscreenCanvas(SIZE.width, SIZE.height);
  canvas.getContext('2d', { willReadFrequently: true })?.fillRect(0, 0, SIZE.width, SIZE.height);
  const image = new Image();
  image.src = URL.createObjectURL(await canvas.convertToBlob({ type: 'image/jpeg' }));
  // The handlers are set in the same turn as `src`, before a load event can arrive.
  await new Promise((resolve, reject) => Object.assign(image, { onload: resolve, onerror: reject }));
  return image;
}
