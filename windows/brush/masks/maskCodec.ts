/** Converts between a mask and its `maskPng`: base64 of a PNG of the source's size, whose alpha is the coverage. */
import { uint8ToBase64 } from '../../../common/base/bytes.ts';
import { LruCache } from '../../../common/base/lruCache.ts';
import type { Size } from '../../../common/base/size.ts';
import { type CropRect, DEFAULT_CROP } from '../../../common/edit/crop.ts';
import { readImage } from '../../platform/index.ts';
import { MASK_TILE_SIDE, maskCollector, type RegionMask } from '../repair/regionMask.ts';
import { readAlphaOfPng } from './alphaOfPng.ts';
import { readMaskPng, type SizedMask, writeMaskPng } from './maskPng.ts';
import { stretchMask } from './stretchMask.ts';

/** How every PNG begins, in base64. The browser would decode a JPEG too, as a mask that covers everything. */
const PNG_SIGNATURE = 'iVBORw0KGg';
const CACHE_BYTES = 32_000_000;

/** The picture that a mask is wanted for. */
export interface MaskedPicture extends Size {
  /** The size of the still, where the picture is a smaller copy. */
  fullSize?: Size;
  /** The part that the camera has kept, where the picture shows the whole sensor. */
  cameraCrop?: CropRect | null;
}

export interface PlacedMask {
  mask: RegionMask;
  /** The part of the picture that was painted on. What a region clones from is measured in fractions of it. */
  part: CropRect;
}

/** Each undo and each save's previews ask for the same masks again. */
const known = new LruCache<SizedMask & { bytes: number }>(
  () => CACHE_BYTES,
  ({ bytes }) => bytes,
);

function remember(maskPng: string, stored: SizedMask): void {
  known.set(maskPng, { ...stored, bytes: maskPng.length + stored.mask.size * MASK_TILE_SIDE ** 2 });
}

/**
 * Takes time for the paint only, not for the size of the picture, so a stroke can be stored in the event that ends it.
 */
export function encodeMask(mask: RegionMask, size: Size): string {
  const maskPng = uint8ToBase64(writeMaskPng({ mask, size }));
  remember(maskPng, { mask, size });
  return maskPng;
}

/** What `decodeMask` would answer, when that needs no decoding. */
export function knownMask(maskPng: string, picture: MaskedPicture): PlacedMask | undefined {
  const stored = known.get(maskPng);
  return stored && placed(stored, picture);
}

/** A stored mask as it lies in the picture. Rejects when it is no readable PNG. */
export async function decodeMask(maskPng: string, picture: MaskedPicture): Promise<PlacedMask> {
  const stored = known.get(maskPng) ?? (await read(maskPng));
  remember(maskPng, stored);
  return placed(stored, picture);
}

/**
 * A mask of the size that the camera has kept was painted on its JPEG, which shows no more than that. Any other is taken
 * for one of the whole picture, perhaps of a smaller copy.
 */
function placed(
  { mask, size }: SizedMask,
  { width, height, fullSize = { width, height }, cameraCrop }: MaskedPicture,
): PlacedMask {
  const isOwn = size.width === width && size.height === height;
  const kept = cameraCrop ?? withoutBorder(size, fullSize);
  const isOfKeptPart =
    kept &&
    Math.abs(size.width - kept.w * fullSize.width) <= 1 &&
    Math.abs(size.height - kept.h * fullSize.height) <= 1;
  const part = isOfKeptPart && !isOwn ? kept : DEFAULT_CROP;
  const [x, y] = [Math.round(part.x * width), Math.round(part.y * height)];
  const w = Math.round((part.x + part.w) * width) - x;
  const h = Math.round((part.y + part.h) * height) - y;
  return { mask: stretchMask(mask, size, { x, y, w, h }), part };
}

/** Many RAW files don't name the camera's crop. Their JPEG lacks a narrow border, about the same on all sides. */
function withoutBorder(jpeg: Size, sensor: Size): CropRect | null {
  const [w, h] = [jpeg.width / sensor.width, jpeg.height / sensor.height];
  const isNarrow = Math.min(w, h) > 0.96 && Math.max(w, h) <= 1;
  return isNarrow ? { x: (1 - w) / 2, y: (1 - h) / 2, w, h } : null;
}

async function read(maskPng: string): Promise<SizedMask> {
  if (!maskPng.startsWith(PNG_SIGNATURE)) throw new Error('The mask is no PNG');
  const file = Uint8Array.from(atob(maskPng), (character) => character.charCodeAt(0));
  // Many masks in a row would hold up the window.
  await scheduler.yield();
  return readMaskPng(file) ?? (await readAlphaOfPng(file)) ?? readAnyPng(file);
}

/** For rare kinds of PNG. It takes as much memory as the picture for a moment, and lets the window draw meanwhile. */
async function readAnyPng(file: Uint8Array<ArrayBuffer>): Promise<SizedMask> {
  const image = await createImageBitmap(new Blob([file], { type: 'image/png' }));
  const { width, height } = image;
  const { cover, toMask } = maskCollector();
  try {
    for (let y = 0; y < height; y += MASK_TILE_SIDE) {
      const rgba = readImage(image, image, { x: 0, y, w: width, h: Math.min(MASK_TILE_SIDE, height - y) });
      for (let pixel = 0; pixel * 4 < rgba.length; pixel++) {
        const alpha = rgba[pixel * 4 + 3];
        if (alpha) cover(pixel % width, y + Math.floor(pixel / width), alpha);
      }
      await scheduler.yield();
    }
  } finally {
    image.close();
  }
  return { mask: toMask(), size: { width, height } };
}
