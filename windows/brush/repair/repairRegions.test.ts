/*
 * Runs `repairRegions` on a picture whose colours give their own coordinates, so that a wrong
 * offset or crop shows in the bytes. `repair` passes the regions on with `paintOver` in the role
 * of the inpainter, and returns the patches and the requests; `pixelAt` then looks up single
 * pixels of the result. The last test reads 16-bit samples through `basePixelsOf` alone.
 */
import { sumBy } from 'es-toolkit';
import { expect, it, vi } from 'vitest';
import type { BrushRepairInpaintRequest } from '../../../common/edit/brushRepair.ts';
import { intersectionOf, type PixelRect, type RepairPatch } from '../../../common/edit/pixelRect.ts';
import { type BasePixels, basePixelsOf } from './basePixels.ts';
import { EMPTY_MASK, withCoverage } from './regionMask.ts';
import { type MaskedRegion, repairRegions } from './repairRegions.ts';

const INPAINTED = [1, 2, 3];

/** Each pixel tells where it lies: red is x and green y, as far as a byte goes. */
const baseOf = (width: number, height: number): BasePixels => ({
  width,
  height,
  read({ x, y, w, h }) {
    const rgba = new Uint8Array(w * h * 4);
    for (let pixel = 0; pixel < w * h; pixel++) {
      // A `Uint8Array` keeps only the low byte, so y = 500 is stored as 244. Alpha stays 0, which
      // is why a non-zero alpha in a patch marks a repaired pixel.
      rgba[pixel * 4] = x + (pixel % w);
      rgba[pixel * 4 + 1] = y + Math.floor(pixel / w);
    }
    return rgba;
  },
});

const square = (x: number, y: number, side = 10): PixelRect => ({ x, y, w: side, h: side });
const maskOf = (rects: PixelRect[], coverage = 255) =>
  withCoverage(
    EMPTY_MASK,
    rects.map((rect) => ({ rect, bytes: new Uint8Array(rect.w * rect.h).fill(coverage) })),
  );
const automatic = (...rects: PixelRect[]): MaskedRegion => ({ mask: maskOf(rects), referenceRect: null });
/** In a picture of 1000 by 1000. */
const clone = (rects: PixelRect[], { x, y, w, h }: PixelRect): MaskedRegion => ({
  mask: maskOf(rects),
  referenceRect: { x: x / 1000, y: y / 1000, w: w / 1000, h: h / 1000 },
});

async function paintOver({ rgba, maskRgba, cloneSourceRgba }: BrushRepairInpaintRequest) {
  // Works on a copy, because `repairCrop` goes on using the crop it has sent: it pastes only the
  // kept part of the reply over it.
  const result = rgba.slice();
  for (let at = 0; at < rgba.length; at += 4) {
    if (!maskRgba[at + 3]) continue;
    result.set(cloneSourceRgba?.subarray(at, at + 3) ?? INPAINTED, at);
    // The larger alpha wins, as `repairCrop` expects of a reply, so a faint mask cannot weaken an
    // earlier repair.
    result[at + 3] = Math.max(rgba[at + 3] ?? 0, maskRgba[at + 3] ?? 0);
  }
  return { rgba: result };
}

async function repair(regions: MaskedRegion[], base = baseOf(1000, 1000)) {
  const inpaint = vi.fn(paintOver);
  const patches = await repairRegions(base, regions, { inpaint, onSkipped: expect.unreachable });
  // Each patch meets itself and no other. If patches overlapped, what `pixelAt` finds would depend
  // on their order.
  for (const patch of patches)
    expect(patches.filter(({ rect }) => intersectionOf(rect, patch.rect))).toHaveLength(1);
  return { patches, requests: inpaint.mock.calls.map(([request]) => request) };
}

function pixelAt(patches: RepairPatch[], x: number, y: number): number[] {
  const { rect, rgba } =
    patches.find((patch) => intersectionOf(patch.rect, square(x, y, 1))) ?? expect.unreachable();
  const at = ((y - rect.y) * rect.w + x - rect.x) * 4;
  return [...rgba.subarray(at, at + 4)];
}

it('sends distant spots apart and near ones together, padded inside the picture', async () => {
  // Each side gets 32 pixels of padding, cut off at the picture's edge: 70 + 10 + 32 makes the
  // width of 112 from x = 0.
  const { patches } = await repair([automatic(square(0, 500), square(900, 900)), automatic(square(70, 500))]);
  expect(patches.map(({ rect }) => rect)).toEqual([
    { x: 0, y: 468, w: 112, h: 74 },
    { x: 868, y: 868, w: 74, h: 74 },
  ]);
  expect([pixelAt(patches, 70, 500), pixelAt(patches, 69, 500)]).toEqual([
    [...INPAINTED, 255],
    [69, 500 % 256, 0, 0],
  ]);
});

it('clones with one offset for the whole region, from its centre to that of the reference', async () => {
  // The painted boxes together reach from y = 20 to 190, with their centre at (105, 105); that of
  // the reference is (205, 115). Both crops use the offset (100, 10), so (100, 20) shows what lay
  // at (200, 30).
  const { patches, requests } = await repair([clone([square(100, 20), square(100, 180)], square(200, 110))]);
  expect(requests).toHaveLength(2);
  expect(pixelAt(patches, 100, 20)).toEqual([200, 30, 0, 255]);
  expect(pixelAt(patches, 109, 189)).toEqual([209, 199, 0, 255]);
});

it('repairs clones first and in order, each on top of those before', async () => {
  const { patches, requests } = await repair([
    { mask: maskOf([square(105, 100)], 128), referenceRect: null },
    clone([square(100, 100)], square(200, 200)),
    clone([square(130, 130)], square(100, 100)),
  ]);
  expect(requests.map(({ cloneSourceRgba }) => cloneSourceRgba !== undefined)).toEqual([true, true, false]);
  // The second clone takes this pixel from (100, 100), where the first has already put the one
  // from (200, 200).
  expect(pixelAt(patches, 130, 130)).toEqual([200, 200, 0, 255]);
  expect([pixelAt(patches, 105, 100)[3], pixelAt(patches, 114, 100)[3]]).toEqual([255, 128]);
});

it('says which part of a clone lies inside the picture, and inpaints where none does', async () => {
  // The offset is (575, 95). The first crop starts at x = 68 and reads from 643 to 717; the second
  // starts at 868 and would read from 1443, beyond the width of 1000.
  const { requests } = await repair([clone([square(100, 500), square(900, 500)], square(980, 500, 200))]);
  expect(requests.map(({ cloneSourceValidRect }) => cloneSourceValidRect)).toEqual([
    square(0, 0, 74),
    undefined,
  ]);
  // Moved by -500, the crop that starts at x = 468 reads from -32: its first 32 columns have no
  // source, and 42 remain.
  const atEdge = await repair([clone([square(500, 500)], square(0, 500))]);
  expect(atEdge.requests[0]?.cloneSourceValidRect).toEqual({ x: 32, y: 0, w: 42, h: 74 });
});

it('follows a stroke across the picture in small crops, repairing each pixel once', async () => {
  const dabs = Array.from({ length: 200 }, (_, index) => square(index * 10, index * 10));
  const { patches, requests } = await repair([automatic(...dabs)], baseOf(2000, 2000));
  const paintedIn = (rgba: Uint8Array) =>
    rgba.reduce((sum, byte, at) => (at % 4 === 3 && byte ? sum + 1 : sum), 0);
  expect(Math.max(...requests.map(({ width, height }) => width * height))).toBeLessThan(1_000_000);
  expect(sumBy(patches, ({ rgba }) => paintedIn(rgba))).toBe(200 * 100);
  // The stroke paints each pixel whose x equals its y. A second crop with its corner on that
  // diagonal begins with an empty mask only because `automaticPass` has cleared what the first one
  // kept.
  expect(requests[1]?.maskRgba[3]).toBe(0);
});

it('reports a reply of the wrong length and goes on', async () => {
  const inpaint = vi.fn(paintOver).mockResolvedValueOnce({ rgba: new Uint8Array(4) });
  const onSkipped = vi.fn();
  const regions = [automatic(square(100, 100), square(500, 500))];
  const patches = await repairRegions(baseOf(1000, 1000), regions, { inpaint, onSkipped });
  expect(onSkipped).toHaveBeenCalledExactlyOnceWith('the reply has 4 bytes instead of 21904');
  expect(patches.map(({ rect }) => rect)).toEqual([square(468, 468, 74)]);
});

it.each([
  [false, [0, 1, 255, 0]],
  [true, [6, 6, 255, 0]],
])('reads 16-bit samples at an odd offset, linear: %s', (raw16LinearInput, pixel) => {
  const pixelData = new Uint8Array(13).subarray(1);
  pixelData.set(new Uint8Array(new Uint16Array([128, 129, 65535]).buffer), 6);
  const base = basePixelsOf({ width: 1, height: 2, pixelData, raw16LinearInput });
  expect([...base.read(square(0, 1, 1))]).toEqual(pixel);
});
