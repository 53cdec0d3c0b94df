/*
 * Encodes a picture again and again at different qualities until its size suits a byte budget. An
 * unusable budget becomes undefined in normalizeTargetBytes, and encodeWithinTarget takes that as
 * no limit, so its first encoding is returned. An encoding that fails ends the search at once.
 */
import { clamp } from 'es-toolkit';
import type { HeifQuality } from '../../../common/export/exportFile.ts';
import { couldNotFitText } from '../../../common/export/exportQuality.ts';
import type { Encoded } from '../saveExport.ts';

const TARGET_EXPORT_MIN_QUALITY = 0.3;
/** How many qualities are tried before the lowest one. */
const TARGET_EXPORT_MAX_ATTEMPTS = 7;

export function normalizeTargetBytes(value: HeifQuality['targetBytes']): number | undefined {
  return value !== undefined && Number.isFinite(value) && value > 0 ? Math.floor(value) : undefined;
}

/** The HEIF of the highest quality that fits, found by halving. Without a target, that is the one at the ceiling. */
export async function encodeWithinTarget(
  ceiling: number,
  targetBytes: number | undefined,
  encode: (quality: number) => Promise<Encoded>,
): Promise<Encoded> {
  const target = targetBytes ?? Number.POSITIVE_INFINITY;
  let low = TARGET_EXPORT_MIN_QUALITY;
  let high = clamp(ceiling, TARGET_EXPORT_MIN_QUALITY, 1);
  let best: Encoded | undefined;
  let smallest = Number.POSITIVE_INFINITY;

  for (let attempt = 0; attempt < TARGET_EXPORT_MAX_ATTEMPTS; attempt++) {
    // With a ceiling of 0.9, a first file that is too large leads to 0.6, then to 0.75 if that
    // fits or to 0.45 if it doesn't.
    const quality = attempt === 0 ? high : (low + high) / 2;
    const encoded = await encode(quality);
    if (!encoded.ok) return encoded;
    smallest = Math.min(smallest, encoded.data.length);
    if (encoded.data.length > target) {
      high = quality;
    } else {
      if (attempt === 0) return encoded;
      best = encoded;
      low = quality;
    }
  }
  if (best) return best;

  // Halving from a higher ceiling never quite reaches the lowest quality, so that one is tried by
  // itself before giving up.
  const last = await encode(TARGET_EXPORT_MIN_QUALITY);
  if (!last.ok || last.data.length <= target) return last;
  const size = Math.min(smallest, last.data.length);
  return { ok: false, size, error: couldNotFitText('HEIF', target, size) };
}
