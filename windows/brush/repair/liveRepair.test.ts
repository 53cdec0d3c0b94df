import { delay } from 'es-toolkit';
import { expect, it, vi } from 'vitest';
import type { BrushRepairInpaintRequest } from '../../../common/edit/brushRepair.ts';
import type { PixelRect, RepairPatch } from '../../../common/edit/pixelRect.ts';
import { paintSegment } from '../masks/paintSegment.ts';
import { startLiveRepair } from './liveRepair.ts';
import { EMPTY_MASK } from './regionMask.ts';

const SIZE = { width: 2000, height: 1000 };

/**
 * The spots lie 400 pixels or more apart, far beyond the 32 pixels of crop padding, so each gets a
 * request of its own.
 */
function spotAt(x: number) {
  const point = { x, y: 500 };
  const mask = paintSegment(EMPTY_MASK, { from: point, to: point, radius: 10, isErasing: false }, SIZE);
  return { mask, referenceRect: null };
}
const [first, second, third] = [spotAt(200), spotAt(600), spotAt(1000)];

function start() {
  const waiting: { answer: () => void; fail: (error: Error) => void }[] = [];
  const inpaint = vi.fn(
    ({ maskRgba }: BrushRepairInpaintRequest) =>
      new Promise<{ rgba: Uint8Array }>((resolve, fail) => {
        // The mask serves as the reply because it has four bytes per pixel too, and only a reply
        // as long as the request's `rgba` is remembered.
        waiting.push({ answer: () => resolve({ rgba: maskRgba }), fail });
      }),
  );
  // Requests are compared without their position, and these spots have the same shape. Filling
  // with x tells them apart: 158, 558 and 958 wrap to the bytes 158, 46 and 190.
  const read = vi.fn(({ x, w, h }: PixelRect) => new Uint8Array(w * h * 4).fill(x));
  const shown: (readonly RepairPatch[])[] = [];
  const onFailed = vi.fn();
  const repair = startLiveRepair(
    { ...SIZE, read },
    { inpaint, onRepaired: (all) => shown.push(all), onFailed },
  );
  async function answerAll() {
    // The delay before each check gives the run time to send its next request, since a run asks
    // for one spot at a time.
    for (await delay(0); waiting.length > 0; await delay(0)) waiting.shift()?.answer();
  }
  const middles = () => shown.map((patches) => patches.map(({ rect }) => rect.x + rect.w / 2));
  return { ...repair, inpaint, read, shown, onFailed, waiting, answerAll, middles };
}

it('folds the changes during a run into one more, which asks only for the new spots', async () => {
  const live = start();
  live.setRegions([first]);
  live.setRegions([first, spotAt(1800)]);
  live.setRegions([first, second, third]);
  expect(live.inpaint).toHaveBeenCalledTimes(1);
  await live.answerAll();
  expect(live.middles()).toEqual([[200], [200, 600, 1000]]);
  expect(live.inpaint).toHaveBeenCalledTimes(3);
  expect(live.read).toHaveBeenCalledTimes(3);
  // The very same object must come back, not just equal bytes.
  expect(live.shown[1]?.[0]).toBe(live.shown[0]?.[0]);
});

it('takes back the repair of a deleted region, and all at once when none is left', async () => {
  const live = start();
  for (const regions of [[first, second], [second], [second]]) {
    live.setRegions(regions);
    await live.answerAll();
  }
  // The run that this starts is aborted by the empty list, which reports at once, before anything
  // is awaited.
  live.setRegions([second, third]);
  live.setRegions([]);
  expect(live.middles()).toEqual([[200, 600], [600], []]);
  await live.answerAll();
  expect(live.shown).toHaveLength(3);
});

it('drops the reply that comes after it was abandoned, and asks no more', async () => {
  const live = start();
  live.setRegions([first, second]);
  live.setRegions([third]);
  live.abandon();
  await live.answerAll();
  expect(live.inpaint).toHaveBeenCalledTimes(1);
  expect(live.shown).toEqual([]);
  expect(live.onFailed).not.toHaveBeenCalled();
});

it('keeps what was repaired when a request fails, and repairs the rest with the next change', async () => {
  const live = start();
  live.setRegions([first]);
  await live.answerAll();
  live.setRegions([first, second]);
  // Lets the run get past the remembered first spot and send the request for the second, which is
  // the one that fails.
  await delay(0);
  live.waiting.shift()?.fail(new Error('The helper has ended'));
  await live.answerAll();
  expect(live.onFailed).toHaveBeenCalledExactlyOnceWith(new Error('The helper has ended'));
  // Nothing is retried until this change comes.
  live.setRegions([first, second, third]);
  await live.answerAll();
  expect(live.middles()).toEqual([[200], [200, 600, 1000]]);
});
