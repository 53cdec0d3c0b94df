import type { ChildProcess } from 'node:child_process';
import { subscribe } from 'node:diagnostics_channel';
import { expect, it, vi } from 'vitest';
import type { Rectangle } from '../../common/base/rectangle.ts';
import type { BrushRepairInpaintRequest } from '../../common/edit/brushRepair.ts';
import { inpaintBrushRepair, warmupBrushRepair } from './inpaint.ts';

const helpers: ChildProcess[] = [];
subscribe('child_process', (message) => helpers.push(Reflect.get(Object(message), 'process')));
vi.spyOn(console, 'log').mockReturnValue();

const SIDE = 40;
const WHOLE = { x: 0, y: 0, w: SIDE, h: SIDE };
const SPOT = { x: 10, y: 10, w: 20, h: 20 };
const SKY = [90, 140, 220];
const CLONED = [10, 200, 30];

function pixels(...areas: [Rectangle, number[]][]): Uint8Array {
  const rgba = new Uint8Array(SIDE * SIDE * 4);
  for (const [{ x, y, w, h }, colour] of areas)
    for (let row = y; row < y + h; row++)
      for (let column = x; column < x + w; column++) rgba.set(colour, (row * SIDE + column) * 4);
  return rgba;
}
const pixelAt = (rgba: Uint8Array, x: number, y: number) => [
  ...rgba.subarray((y * SIDE + x) * 4).slice(0, 4),
];
const maskOf = (area: Rectangle) => pixels([area, [255, 0, 0, 255]]);
const dustySky = pixels([WHOLE, SKY], [{ x: 18, y: 18, w: 4, h: 4 }, [0, 0, 0]]);
const cloneSourceRgba = pixels([WHOLE, CLONED]);
const repair = (request: Partial<BrushRepairInpaintRequest> = {}) =>
  inpaintBrushRepair({ rgba: dustySky, width: SIDE, height: SIDE, maskRgba: maskOf(SPOT), ...request });
const distance = (colour: number[], from: number[]) =>
  Math.max(...from.map((sample, channel) => Math.abs(sample - (colour[channel] ?? 0))));

it('answers an empty mask without starting the helper', async () => {
  expect(await repair({ maskRgba: pixels() })).toMatchObject({ rgba: dustySky, usedReference: false });
  expect(helpers).toEqual([]);
});

it.each<[Partial<BrushRepairInpaintRequest>, string]>([
  [{ width: 3, height: 0 }, 'invalid size 3x0'],
  [{ width: 2.5 }, 'invalid size 2.5x40'],
  [{ width: 2 ** 26, height: 2 ** 26 }, 'size overflow 67108864x67108864'],
  [{ rgba: new Uint8Array(4), maskRgba: new Uint8Array(8) }, 'rgba length mismatch 4 expected 6400'],
  [{ maskRgba: new Uint8Array(8) }, 'maskRgba length mismatch 8 expected 6400'],
  [{ cloneSourceRgba: new Uint8Array(0) }, 'cloneSourceRgba length mismatch 0 expected 6400'],
  [{ cloneSourceValidRect: WHOLE }, 'cloneSourceValidRect requires cloneSourceRgba'],
  [{ cloneSourceRgba, cloneSourceValidRect: { ...WHOLE, x: 1 } }, 'invalid cloneSourceValidRect'],
  [{ cloneSourceRgba, cloneSourceValidRect: { ...SPOT, x: 0.5 } }, 'invalid cloneSourceValidRect'],
])('refuses request %#', async (request, text) => {
  await expect(repair(request)).rejects.toThrow(`inpaintBrushRepair: ${text}`);
});

it.each([
  ['a sky', SKY],
  ['the ends of the range', [255, 0, 254]],
])('leaves no blotch in %s, also at the edge of the picture', async (_what, colour) => {
  for (const spot of [SPOT, { x: 0, y: 0, w: 30, h: 30 }]) {
    const reply = await repair({ rgba: pixels([WHOLE, colour]), maskRgba: maskOf(spot) });
    expect(reply.rgba).toEqual(pixels([WHOLE, colour], [spot, [...colour, 255]]));
  }
});

it('fills a spot from its surroundings, raises alpha to the coverage, and changes nothing else', async () => {
  const rgba = dustySky.with((10 * SIDE + 10) * 4 + 3, 200);
  const reply = await repair({ rgba, maskRgba: pixels([WHOLE, [255, 0, 0, 0]], [SPOT, [255, 0, 0, 100]]) });
  expect(distance(pixelAt(reply.rgba, 20, 20), SKY)).toBe(0);
  expect([pixelAt(reply.rgba, 10, 10)[3], pixelAt(reply.rgba, 20, 20)[3]]).toEqual([200, 100]);
  expect(reply.rgba.subarray(0, 10 * SIDE * 4)).toEqual(rgba.subarray(0, 10 * SIDE * 4));
});

it('goes by red where a mask has no alpha at all', async () => {
  const { rgba } = await repair({ maskRgba: pixels([WHOLE, [16]], [SPOT, [200]]) });
  expect([pixelAt(rgba, 9, 9)[3], pixelAt(rgba, 10, 10)[3]]).toEqual([0, 255]);
});

it('keeps a clone inside the mask, and inpaints its seam and what it could not supply', async () => {
  const { rgba, usedReference } = await repair({
    cloneSourceRgba,
    cloneSourceValidRect: { ...WHOLE, w: 20 },
  });
  expect(usedReference).toBe(true);
  expect(pixelAt(rgba, 16, 20)).toEqual([...CLONED, 255]);
  expect(distance(pixelAt(rgba, 10, 20), CLONED)).toBeGreaterThan(50);
  expect(distance(pixelAt(rgba, 21, 20), [0, 0, 0])).toBeGreaterThan(100);
});

it('gives a thin cloned stroke back exactly as cloned', async () => {
  const stroke = { x: 5, y: 5, w: 30, h: 1 };
  const { rgba } = await repair({ rgba: pixels([WHOLE, SKY]), maskRgba: maskOf(stroke), cloneSourceRgba });
  expect(rgba).toEqual(pixels([WHOLE, SKY], [stroke, [...CLONED, 255]]));
});

it('inpaints everything when no part of the clone source is valid', async () => {
  const { rgba, usedReference } = await repair({ cloneSourceRgba, cloneSourceValidRect: null });
  expect({ rgba, usedReference }).toEqual({ rgba: (await repair()).rgba, usedReference: false });
});

it('clones from a reference within the crop', async () => {
  const { rgba, usedReference } = await repair({
    rgba: pixels([WHOLE, SKY], [{ x: 35, y: 34, w: 1, h: 1 }, CLONED]),
    maskRgba: maskOf({ x: 4, y: 4, w: 3, h: 1 }),
    referenceRect: { x: 0.8, y: 0.8, w: 0.15, h: 0.1 },
  });
  expect([pixelAt(rgba, 5, 4), usedReference]).toEqual([[...CLONED, 255], true]);
});

it('fails the request during which the helper dies, and serves the next', async () => {
  await warmupBrushRepair();
  // So much work that no answer can come before the helper is killed.
  const maskRgba = new Uint8Array(2000 * 2000 * 4).fill(255, 2000 * 4);
  const doomed = repair({ rgba: maskRgba, maskRgba, width: 2000, height: 2000 });
  helpers.at(-1)?.kill('SIGKILL');
  await expect(doomed).rejects.toThrow();
  expect(distance(pixelAt((await repair()).rgba, 20, 20), SKY)).toBeLessThan(6);
});
