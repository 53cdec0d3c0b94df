/*
 * Checks the search for a JPEG quality in two steps. First the bare search runs against a made-up
 * limit, and the exact order of its tries is compared. Then the whole save runs against a window
 * whose file sizes follow from the quality by simple arithmetic, so that each expected size can be
 * worked out by hand.
 */
import { afterEach, expect, it, vi } from 'vitest';
import type { JpegExport, JpegSaveRequest } from '../../../common/export/exportFile.ts';
import { exampleWindow } from '../../state/testing/exampleWindow.ts';
import { highestFittingQuality, saveTargetSizeJpegExport } from './targetSize.ts';

afterEach(() => vi.unstubAllGlobals());

// After 0.99 come at most nine halvings. In the last two rows none of them fits, so the lowest
// quality, 0.3, is tried at the end and decides between 0.3 and null.
it.each([
  [1, 0.99, [0.99]],
  [0.8, 0.8, [0.99, 0.645, 0.818, 0.732, 0.775, 0.797, 0.808, 0.803, 0.8, 0.802]],
  [0.3, 0.3, [0.99, 0.645, 0.473, 0.386, 0.343, 0.322, 0.311, 0.306, 0.303, 0.302, 0.3]],
  [0, null, [0.99, 0.645, 0.473, 0.386, 0.343, 0.322, 0.311, 0.306, 0.303, 0.302, 0.3]],
])('finds, for a picture that fits up to %f, the quality %f', async (limit, found, tried) => {
  const fits = vi.fn(async (quality: number) => quality <= limit);
  expect(await highestFittingQuality(fits)).toBe(found);
  expect(fits.mock.calls.flat()).toEqual(tried);
});

/** A percent of quality costs 10,000 bytes, Exif data 100, and lens data 50. */
async function saveUnder(targetBytes: number) {
  vi.stubGlobal('fetch', async () => new Response());
  exampleWindow({
    pixelsReserve: (byteLength: number) => ({ token: '', byteLength }),
    // Measuring leaves out the 50 bytes of lens data, so a first save can turn out too large and
    // must be tried again with the size it answered.
    exportMeasureJpegSize: ({ data }: JpegExport) => ({ ok: true, size: data.byteLength + 100 }),
    exportSaveToPath({ data, savePath }: JpegSaveRequest) {
      const size = data.byteLength + 150;
      return size > targetBytes
        ? { ok: false, error: 'too large', size }
        : { ok: true, path: savePath, size };
    },
  });
  const encode = async (quality: number) => new Uint8Array(Math.round(quality * 100) * 10_000);
  return saveTargetSizeJpegExport(encode, { runId: 1, savePath: '/a.jpg' }, targetBytes);
}

// At 800,149 the measured 100 extra bytes leave 800,049, and 80 percent seems to fit. The save
// then answers 800,150, the extra becomes 150, and 79 percent gives 790,150.
it.each([
  [2_000_000, { size: 990_150 }],
  [800_150, { size: 800_150 }],
  [800_149, { size: 790_150 }],
  [200_000, { ok: false, error: 'Could not fit JPEG under 0.2 MB. Smallest candidate was 0.3 MB.' }],
])('writes the best finished file of at most %i bytes', async (targetBytes, result) => {
  expect(await saveUnder(targetBytes)).toMatchObject(result);
});
