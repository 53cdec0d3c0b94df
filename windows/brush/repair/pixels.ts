import {
  intersectionOf,
  type PixelRect,
  piecesAround,
  type RepairPatch,
} from '../../../common/edit/pixelRect.ts';

/** The bytes of a part of the source, rows top first. */
export interface Area {
  rect: PixelRect;
  bytes: Uint8Array;
}

export const emptyArea = (rect: PixelRect, bytesPerPixel: number): Area => ({
  rect,
  bytes: new Uint8Array(rect.w * rect.h * bytesPerPixel),
});

/** Copies the pixels that the two have in common. */
export function copyArea(from: Area, to: Area, bytesPerPixel: number): void {
  const shared = intersectionOf(from.rect, to.rect);
  if (!shared) return;
  const rowStart = ({ rect }: Area, y: number) => ((y - rect.y) * rect.w + shared.x - rect.x) * bytesPerPixel;
  for (let y = shared.y; y < shared.y + shared.h; y++) {
    const start = rowStart(from, y);
    to.bytes.set(from.bytes.subarray(start, start + shared.w * bytesPerPixel), rowStart(to, y));
  }
}

export function cropRgba({ rect, rgba }: RepairPatch, part: PixelRect): RepairPatch {
  const crop = emptyArea(part, 4);
  copyArea({ rect, bytes: rgba }, crop, 4);
  return { rect: part, rgba: crop.bytes };
}

export function pasteRgba(from: RepairPatch, to: RepairPatch): void {
  copyArea({ rect: from.rect, bytes: from.rgba }, { rect: to.rect, bytes: to.rgba }, 4);
}

/** The patches with one more, which is cut out of those that it overlaps. */
export function withPatch(patches: readonly RepairPatch[], patch: RepairPatch): RepairPatch[] {
  const remainsOf = (older: RepairPatch) =>
    piecesAround(older.rect, patch.rect).map((piece) =>
      piece === older.rect ? older : cropRgba(older, piece),
    );
  return [...patches.flatMap(remainsOf), patch];
}
