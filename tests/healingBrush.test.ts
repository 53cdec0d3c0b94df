// The healing brush, Auto and Level as a photographer uses them in the editor.
import { readdirSync, writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { DEFAULT_EXPORT_SETTINGS } from '../common/export/exportSettings.ts';
import { drawHorizon } from '../common/testing/drawnPictures.ts';
import { syntheticDng } from '../common/testing/syntheticDng.ts';
import { editor, editorPicture, editorReady, openEditor, pressKeys, storedEdit } from './support/editor.ts';
import type { Launched } from './support/launchApplication.ts';
import { card, colorAt, launchWithFolder, photoFolder, writePhoto } from './support/viewer.ts';

const photos = photoFolder();
let launched: Launched;
let page: Page;

beforeAll(async () => {
  for (const name of ['a.jpg', 'b.jpg', 'c.jpg', 'stroke.jpg']) await writePhoto(photos.file(name));
  await writePhoto(photos.file('turned.jpg'), { orientation: 6 });
  const { rgba, ...size } = drawHorizon(900, 600, 5);
  await sharp(rgba, { raw: { ...size, channels: 4 } }).toFile(photos.file('horizon.jpg'));
  const isDust = (x: number, y: number) => Math.hypot(x * 600 - 100, y * 400 - 100) < 6;
  const dusty = {
    width: 600,
    height: 400,
    scene: (x: number, y: number) => (isDust(x, y) ? ([1, 1, 1] as const) : ([0.1, 0.1, 0.1] as const)),
    crop: { x: 40, y: 40, w: 480, h: 320 },
  };
  writeFileSync(photos.file('dusty.dng'), syntheticDng(dusty));
  launched = await launchWithFolder(photos.path);
  page = launched.page;
});
afterEach(async () => {
  while (!(await card(page, 'a.jpg').isVisible())) await pressKeys(page, 'Escape');
});
afterAll(async () => {
  await launched?.quit();
  photos[Symbol.dispose]();
});

async function pixelsOf(picture: Buffer | string) {
  const { data, info } = await sharp(picture).removeAlpha().raw().toBuffer({ resolveWithObject: true });
  const placesWhere = (holds: (at: number) => boolean) =>
    Array.from({ length: info.width * info.height }, (_, pixel) => pixel)
      .filter((pixel) => holds(pixel * 3))
      .map((pixel) => ({ x: pixel % info.width, y: Math.floor(pixel / info.width) }));
  return { data, placesWhere, white: placesWhere((at) => (data[at + 1] ?? 0) > 200) };
}

const shownPixels = async () => pixelsOf(await editorPicture(page).screenshot());
const hasSpot = async () => (await shownPixels()).white.length > 0;

/** The middle of the white square: in the picture, and in the window. */
async function findSpot() {
  const { white } = await shownPixels();
  const middleOf = (axis: 'x' | 'y') => white.reduce((sum, place) => sum + place[axis], 0) / white.length;
  const inPicture = { x: middleOf('x'), y: middleOf('y') };
  const box = await editorPicture(page).boundingBox();
  return { inPicture, x: (box?.x ?? 0) + inPicture.x, y: (box?.y ?? 0) + inPicture.y };
}

const storeEdit = (name: string, params: object, crop: object) =>
  page.evaluate(
    (edit) => Object(globalThis).vexaAPI.editParamsSet(...edit),
    [photos.file(name), JSON.stringify(params), JSON.stringify(crop)],
  );

test('a spot is painted out under turn, crop and keystone, on screen and in the export', async () => {
  const crop = {
    cropRect: { x: 0.05, y: 0.25, w: 0.8, h: 0.75 },
    autoCropEnabled: true,
    baseRotationDelta90: 1,
  };
  await storeEdit('turned.jpg', { rotation: 4, transformV: 40 }, crop);
  await openEditor(page, 'turned.jpg');
  const [before, spot] = [await shownPixels(), await findSpot()];
  await pressKeys(page, '/', 'Shift+]');
  await page.mouse.click(spot.x, spot.y);
  const isRed = async () => {
    const [red = 0, green = 0] = await colorAt(page, { x: spot.x + 20, y: spot.y + 20 });
    return red > 150 && green < 60;
  };
  await expect.poll(isRed).toBe(true);

  await pressKeys(page, 'Enter');
  await page.locator('[data-brush-region="committed"]').waitFor();
  await expect.poll(hasSpot).toBe(false);
  await page.locator('[data-brush-marks]').waitFor({ state: 'detached' });
  const after = await shownPixels();
  const reaches = after
    .placesWhere((at) => after.data[at] !== before.data[at])
    .map(({ x, y }) => Math.hypot(x - spot.inPicture.x, y - spot.inPicture.y));
  // The brush has a radius of 32 pixels, the square a side of 30.
  expect(Math.max(...reaches)).toBeLessThan(1.3 * Math.sqrt(before.white.length));

  using exports = photoFolder();
  await pressKeys(page, 'Escape');
  await expect.poll(() => storedEdit(page, photos.file('turned.jpg'))).toHaveProperty('brushRepair.regions');
  await page.evaluate(
    ([file, settings]) => Object(globalThis).__kivoFileStore.getState().enqueueExport([file], settings),
    [photos.file('turned.jpg'), { ...DEFAULT_EXPORT_SETTINGS, outputDir: exports.path }],
  );
  const exported = () => readdirSync(exports.path).find((name) => /^turned.*\.jpg$/.test(name));
  await expect.poll(exported).toBeDefined();
  expect((await pixelsOf(exports.file(exported() ?? ''))).white).toEqual([]);

  // As after a paste, the viewer has to draw the edit itself.
  const file = JSON.stringify(photos.file('turned.jpg'));
  await page.evaluate(`vexaAPI.exportDeleteEditedPreview(${file})`);
  const preview = () => page.evaluate<{ path: string }>(`vexaAPI.exportGetEditedPreview(${file})`);
  await expect.poll(preview).toMatchObject({ ok: true });
  expect((await pixelsOf((await preview()).path)).white).toEqual([]);
});

test('a spot that was painted out in the camera’s JPEG stays away when the RAW file is developed', async () => {
  using exports = photoFolder();
  const [width, height] = [480, 320];
  const paint = `<svg width="${width}" height="${height}"><circle cx="60" cy="60" r="12" fill="red" /></svg>`;
  const maskPng = (await sharp(Buffer.from(paint)).png().toBuffer()).toString('base64');
  await storeEdit('dusty.dng', {}, { brushRepair: { regions: [{ id: 'spot', maskPng }] } });
  await page.evaluate(
    ([file, settings]) => Object(globalThis).__kivoFileStore.getState().enqueueExport([file], settings),
    [photos.file('dusty.dng'), { ...DEFAULT_EXPORT_SETTINGS, outputDir: exports.path }],
  );
  await expect.poll(() => readdirSync(exports.path)).toEqual(['dusty_edited.jpg']);
  expect((await pixelsOf(exports.file('dusty_edited.jpg'))).white).toEqual([]);
});

test('a stroke ends where the window did not hear of the release', async () => {
  await openEditor(page, 'stroke.jpg');
  await pressKeys(page, '/');
  const at = async (part: number) => {
    const { x, y, width, height } = (await editorPicture(page).boundingBox()) ?? expect.unreachable();
    return { x: x + part * width, y: y + height / 2 };
  };
  const isRed = async (part: number) => {
    const { x, y } = await at(part);
    // Beside the cross that marks the pointer.
    const [red = 0, green = 0] = await colorAt(page, { x: x + 16, y: y + 16 });
    return red > 150 && green < 60;
  };
  const [start, end] = [await at(0.3), await at(0.6)];
  await page.mouse.move(start.x, start.y);
  await page.mouse.down();
  await expect.poll(() => isRed(0.3)).toBe(true);
  const moved = { isPrimary: true, buttons: 0, clientX: end.x, clientY: end.y };
  await page.locator('[data-brush-layer]').dispatchEvent('pointermove', moved);
  await page.locator('[data-brush-layer]').dispatchEvent('pointermove', moved);
  expect(await isRed(0.45)).toBe(false);
  await page.mouse.up();
});

test('paint is kept when the next still is opened before the pointer is even lifted', async () => {
  await openEditor(page, 'a.jpg');
  const spot = await findSpot();
  await pressKeys(page, '/');
  await page.mouse.move(spot.x - 10, spot.y);
  await page.mouse.down();
  await page.mouse.move(spot.x + 10, spot.y);
  await pressKeys(page, 'ArrowRight');
  await editorReady(page, 'b.jpg');
  await page.mouse.up();
  expect(await hasSpot()).toBe(true);

  await pressKeys(page, 'ArrowLeft');
  await editorReady(page, 'a.jpg');
  await expect.poll(hasSpot).toBe(false);
  expect(await storedEdit(page, photos.file('b.jpg'))).toBeNull();

  // A window that has never seen the mask has to decode it.
  await pressKeys(page, 'Escape');
  await page.reload();
  await openEditor(page, 'a.jpg');
  await expect.poll(hasSpot).toBe(false);
  await page.locator('[data-brush-region]').click();
  await pressKeys(page, 'Delete');
  await expect.poll(hasSpot).toBe(true);
  await pressKeys(page, 'ControlOrMeta+z');
  await expect.poll(hasSpot).toBe(false);
});

test('a mask that is no PNG is marked, and stays stored beside new paint', async () => {
  const broken = { id: 'broken', maskPng: '/9j/4AAQSkZJRg==', referenceRect: null, committed: true };
  await storeEdit('c.jpg', {}, { brushRepair: { regions: [broken] } });
  await openEditor(page, 'c.jpg');
  const spot = await findSpot();
  await pressKeys(page, '/');
  await page.locator('[data-brush-region="unreadable"]').waitFor();
  await page.mouse.click(spot.x, spot.y);
  await pressKeys(page, 'Enter');
  await expect.poll(hasSpot).toBe(false);
  await pressKeys(page, 'Escape');
  await expect
    .poll(() => storedEdit(page, photos.file('c.jpg')))
    .toMatchObject({ brushRepair: { regions: [broken, { committed: true }] } });
});

test('a horizon 5 degrees off is level after Auto, and still after a second one', async () => {
  await openEditor(page, 'horizon.jpg');
  await editor(page).getByLabel('Include Level').check();
  for (const name of [/^Auto/, /^Recalculate Auto/])
    await page.locator('[data-auto-tone]').getByRole('button', { name }).click();
  await pressKeys(page, 'Escape');
  await expect
    .poll(() => storedEdit(page, photos.file('horizon.jpg')))
    .toMatchObject({
      rotation: expect.toSatisfy((degrees) => Math.abs(Math.abs(degrees) - 5) <= 1),
      autoTone: { enabled: true },
    });
});
