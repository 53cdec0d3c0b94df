// Healing brush, Auto, Level and Upright on drawn pictures, through the real renderer and the real helper.
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { Edit } from '../common/edit/edit.ts';
import { type Launched, launchApplication } from './support/launchApplication.ts';
import { bundleForPage } from './support/pageScript.ts';

let launched: Launched;

beforeAll(async () => {
  launched = await launchApplication();
  await launched.page.waitForLoadState();
  await launched.page.evaluate(await bundleForPage('windows/edit/testing/correctionScenes.page.ts'));
});
afterAll(() => launched?.quit());

const scene = <Outcome>(name: string, ...args: unknown[]) =>
  launched.page.evaluate<Outcome>(`pageScript.${name}(...${JSON.stringify(args)})`);

describe.each(['image', 'decode'])('source: %s', (kind) => {
  test.each([0, 1])('Upright makes walls converge less, under %d quarter turns', async (turns) => {
    const [before, after] = await scene<[number, number]>('facadeBeforeAndAfterUpright', kind, turns);
    expect(after).toBeGreaterThan(before + 0.015);
    expect(after).toBeLessThanOrEqual(1);
  });

  test.each([5, -5])('a horizon that is %d degrees off ends level, and stays so', async (degrees) => {
    const angles = await scene<number[]>('horizonAfterLevellingTwice', kind, degrees);
    expect(Math.max(...angles.map(Math.abs))).toBeLessThanOrEqual(1);
  });

  test('Auto brightens a dark picture, and a second Auto changes nothing', async () => {
    const [once, twice] = await scene<[Edit, Edit]>('editsAfterAutoToneTwice', kind);
    expect(once.params.exposure).toBeGreaterThan(0.3);
    expect(twice).toEqual(once);
  });

  test('dust is found and painted out under turn, crop, keystone and lens correction', async () => {
    const dust = await scene<Record<string, number>>('dustPaintedOut', kind);
    expect(dust.mappingError).toBeLessThan(1);
    expect(dust.greyBefore).toBeLessThan(10);
    expect(dust.greyAfter).toBeCloseTo(168, -1);
    expect(dust.greyInJpeg).toBeCloseTo(168, -1);
    expect(dust.farthestChange).toBeLessThan(16);
  });
});

test.each([
  ['no PNG', '/9j/4AAQSkZJRg=='],
  ['a broken PNG', 'iVBORw0KGgoAAAAN'],
])('a mask that is %s fails an export, while a preview repairs the rest', async (_what, maskPng) => {
  await expect(scene('repairedBeside', maskPng, 'export')).rejects.toThrow(
    'the mask of region 1 is unreadable',
  );
  const [patch, ...others] = await scene<unknown[]>('repairedBeside', maskPng, 'preview');
  expect(patch).toMatchObject({ x: expect.closeTo(340, -1), w: expect.closeTo(80, -1) });
  expect(others).toEqual([]);
});

test.each([1, 30])(
  'the red mask lies on the dust under all that, with a source %d times as large',
  async (scale) => {
    const { distance, rgba } = await scene<{ distance: number; rgba: number[] }>('maskOverDust', scale);
    expect(distance).toBeLessThan(1);
    expect(rgba).toEqual([255, 0, 0, 140]);
  },
);
