import { sumBy } from 'es-toolkit';
import { LruCache } from '../../common/base/lruCache.ts';

/** One version of a file, decoded with these choices. */
export interface Raw16SessionKey {
  filePath: string;
  mtimeMs: number;
  fixedKelvin?: number;
  pictureControl?: string;
  activeDLighting?: string;
  sdkNoiseReduction?: string;
  pcApplyLevel?: number;
  outputDeviceProfile?: string;
  variant?: string;
}

/** A decoded 16-bit image as the decoder produced it, and what the decoder wants to remember with it. */
export interface Raw16SessionImage {
  base: Uint8Array;
  width: number;
  height: number;
  isHLG: boolean;
  engine?: string;
  extras?: unknown;
}

let maxImages = 3;
const images = new LruCache<Raw16SessionImage>(() => maxImages);

/** A choice that was not made counts as the decoder's own default. */
function computeKey(key: Raw16SessionKey): string {
  const { pcApplyLevel: level } = key;
  return [
    key.filePath,
    key.mtimeMs,
    key.fixedKelvin || 0,
    key.pictureControl || 'asshot',
    key.activeDLighting || 'off',
    key.sdkNoiseReduction || 'asshot',
    level !== undefined && Number.isFinite(level) ? level.toFixed(2) : 'na',
    key.outputDeviceProfile || 'na',
    key.variant || 'nikon-sdk',
  ].join('|');
}

/** Decoded images that the editor and the export share. They are large, so their number is the limit. */
export const raw16SessionCache = {
  read: (key: Raw16SessionKey): Raw16SessionImage | null => images.get(computeKey(key)) ?? null,
  write: (key: Raw16SessionKey, image: Raw16SessionImage): void => images.set(computeKey(key), image),
  setCapacity(capacity: number): void {
    maxImages = Math.max(1, Math.trunc(capacity));
    images.trimToBudget();
  },
  getStats() {
    const kept = images.values();
    const approxBytes = sumBy(kept, ({ base }) => base.byteLength);
    return { entries: kept.length, approxBytes, capacity: maxImages };
  },
  clearAll: (): void => images.clear(),
};
