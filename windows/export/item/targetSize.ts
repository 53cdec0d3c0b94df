// The best JPEG that stays under a size.
import type { ExportSaveResult, JpegSaveRequest } from '../../../common/export/exportFile.ts';
import {
  couldNotFitText,
  EXPORT_TARGET_JPEG_MAX_ATTEMPTS,
  EXPORT_TARGET_JPEG_MAX_QUALITY,
  EXPORT_TARGET_JPEG_MIN_QUALITY,
} from '../../../common/export/exportQuality.ts';
import { sendPixels } from '../../platform/index.ts';

type Encode = (quality: number) => Promise<Uint8Array>;
type Destination = Omit<JpegSaveRequest, 'data' | 'targetBytes'>;

/** Finds the highest quality that fits, to a thousandth, by halving the range. Null when not even the lowest fits. */
export async function highestFittingQuality(
  fits: (quality: number) => Promise<boolean>,
): Promise<number | null> {
  let low = EXPORT_TARGET_JPEG_MIN_QUALITY;
  let high = EXPORT_TARGET_JPEG_MAX_QUALITY;
  if (await fits(high)) return high;
  for (let attempt = 0; attempt < EXPORT_TARGET_JPEG_MAX_ATTEMPTS; attempt++) {
    const middle = Math.round(((low + high) / 2) * 1000) / 1000;
    if (middle === low || middle === high) break;
    if (await fits(middle)) low = middle;
    else high = middle;
  }
  return low > EXPORT_TARGET_JPEG_MIN_QUALITY || (await fits(low)) ? low : null;
}

/**
 * Saves the best JPEG that fits. Until a finished file does, nothing is written, and the user is not asked about an
 * existing file.
 */
export async function saveTargetSizeJpegExport(
  encode: Encode,
  destination: Destination,
  targetBytes: number,
): Promise<ExportSaveResult> {
  const candidates = createCandidates(encode);
  let addedBytes = await bytesAddedTo(await candidates.dataAt(EXPORT_TARGET_JPEG_MAX_QUALITY), destination);
  for (;;) {
    const quality = await highestFittingQuality((tried) => candidates.fits(tried, targetBytes - addedBytes));
    if (quality === null)
      return { ok: false, error: couldNotFitText('JPEG', targetBytes, candidates.smallest() + addedBytes) };
    const data = await candidates.dataAt(quality);
    const saved = await window.vexaAPI.exportSaveToPath({
      ...destination,
      data: await sendPixels(data),
      targetBytes,
    });
    if (saved.ok || saved.cancelled || saved.size === undefined) return saved;
    // The lens data, which is added only when the file is saved, has made it too large.
    addedBytes = saved.size - data.length;
  }
}

/** The size of the Exif data and the colour profile, which are the same at every quality. */
async function bytesAddedTo(data: Uint8Array, destination: Destination): Promise<number> {
  const answer = await window.vexaAPI.exportMeasureJpegSize({ ...destination, data: await sendPixels(data) });
  if (!answer.ok) throw new Error(answer.error || 'Failed to measure JPEG export size');
  return answer.size - data.length;
}

/** Remembers every size, but only one picture: it may have tens of megabytes. */
function createCandidates(encode: Encode) {
  // The browser's encoder knows only whole percents.
  const percentOf = (quality: number) => Math.round(quality * 100);
  const sizes = new Map<number, number>();
  let kept: { percent: number; data: Uint8Array } | undefined;

  async function encodeAt(quality: number) {
    const percent = percentOf(quality);
    const data = await encode(quality);
    sizes.set(percent, data.length);
    return { percent, data };
  }

  return {
    async fits(quality: number, maxBytes: number): Promise<boolean> {
      const known = sizes.get(percentOf(quality));
      if (known !== undefined) return known <= maxBytes;
      const candidate = await encodeAt(quality);
      if (candidate.data.length <= maxBytes) kept = candidate;
      return kept === candidate;
    },
    async dataAt(quality: number): Promise<Uint8Array> {
      if (kept?.percent !== percentOf(quality)) kept = await encodeAt(quality);
      return kept.data;
    },
    smallest: () => Math.min(...sizes.values()),
  };
}
