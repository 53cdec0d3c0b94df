import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { afterAll, afterEach, beforeAll, expect, it } from 'vitest';
import { syntheticDng } from '../common/testing/syntheticDng.ts';
import type { Launched } from './support/launchApplication.ts';
import { short, tiffWriter } from './support/madeUpFiles.ts';
import {
  card,
  centreOf,
  colorAt,
  launchWithFolder,
  openViewer,
  photoFolder,
  setStore,
  shownPicture,
  writePhoto,
} from './support/viewer.ts';

/** The part of its sensor that the camera has kept of `square.dng`. */
const SHOT_AS = { x: 60 / 320, y: 10 / 220, w: 200 / 320, h: 200 / 220 };
const ORIENTATIONS = [1, 2, 3, 4, 5, 6, 7, 8];
const folder = photoFolder();
let running: Launched;
let page: Page;

beforeAll(async () => {
  for (const name of ['a1', 'a2', 'a3'])
    await writePhoto(folder.file(`${name}.jpg`), { width: 2400, height: 1600 });
  for (const name of ['bad1-gone', 'bad4-good', 'cut']) await writePhoto(folder.file(`${name}.jpg`));
  writeFileSync(folder.file('bad2-text.jpg'), 'no picture');
  const whole = readFileSync(folder.file('cut.jpg'));
  writeFileSync(folder.file('cut.jpg'), whole.subarray(0, whole.length / 2));
  const raw = tiffWriter('II');
  writeFileSync(folder.file('bad3-bare.nef'), raw.file(raw.directory([short(274, 1)])));
  await writePhoto(folder.file('edited.jpg'), { orientation: 6 });
  for (const orientation of ORIENTATIONS)
    await writePhoto(folder.file(`turned${orientation}.jpg`), { orientation });

  const preview = await sharp({ create: { width: 200, height: 200, channels: 3, background: 'silver' } })
    .jpeg()
    .toBuffer();
  const sensor = { width: 320, height: 220, crop: { x: 60, y: 10, w: 200, h: 200 } };
  writeFileSync(folder.file('square.dng'), syntheticDng({ ...sensor, preview }));

  running = await launchWithFolder(folder.path);
  page = running.page;
  await setStore(page, { showAfPoints: true, thumbSize: 120 });
  await card(page, 'turned8.jpg').waitFor();
});
afterEach(() => page.evaluate('__kivoFileStore.getState().closeViewer()'));
afterAll(async () => {
  await running.quit();
  folder[Symbol.dispose]();
});

const viewer = () => page.locator('.still-preview-root');
const area = () => page.locator('[data-can-pan]');
const afBox = () => page.locator('[data-af-box]');
const percent = () =>
  viewer()
    .getByRole('button', { name: /^\d+%$/ })
    .innerText();

async function step(key: string, name: string): Promise<void> {
  await page.keyboard.press(key);
  await shownPicture(page, name).waitFor();
}

async function focusFromCentre(): Promise<[x: number, y: number]> {
  const [focus, centre] = [await centreOf(afBox()), await centreOf(area())];
  return [Math.round(focus.x - centre.x) + 0, Math.round(focus.y - centre.y) + 0];
}

const expectSubjectInFocus = async () =>
  expect(Math.min(...(await colorAt(page, await centreOf(afBox()))))).toBeGreaterThan(240);

it('opens, steps, zooms onto the focus point, rates, goes on from a filtered still and closes', async () => {
  await card(page, 'a1.jpg').click();
  await step('Space', 'a1.jpg');
  await step('ArrowRight', 'a2.jpg');

  await viewer().getByRole('checkbox', { name: 'AF' }).check();
  await area().click({ position: { x: 200, y: 400 } });
  await expect.poll(percent).toBe('100%');
  await expect.poll(async () => Math.hypot(...(await focusFromCentre()))).toBe(0);
  expect((await afBox().boundingBox())?.width).toBeCloseTo(120, 0);
  await expectSubjectInFocus();

  const { x, y } = await centreOf(area());
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 60, y - 40);
  await page.mouse.up();
  await expect.poll(focusFromCentre).toEqual([60, -40]);

  await page.keyboard.press('3');
  await viewer().getByText('3★').waitFor();
  await page.evaluate(
    `__kivoFileStore.setState(({ filters }) => ({ filters: { ...filters, ratingFilter: { mode: 'exact', value: 0 } } }))`,
  );
  await viewer().getByText('3★').waitFor({ state: 'detached' });
  await step('ArrowRight', 'a3.jpg');
  expect(await percent()).toBe('100%');
  await expect.poll(async () => Math.hypot(...(await focusFromCentre()))).toBe(0);
  await step('ArrowLeft', 'a1.jpg');

  await page.keyboard.press('Escape');
  await expect.poll(percent).not.toBe('100%');
  await page.keyboard.press('Escape');
  await viewer().waitFor({ state: 'detached' });
  expect(await card(page, 'a1.jpg').getAttribute('data-current')).toBe('true');
});

it('leaves the grid as high as it is beside the filters, so that no card is cut off afterwards', async () => {
  await setStore(page, { filterBarExpanded: true });
  const gridHeight = () => page.locator('[data-takes-keys]').evaluate(({ clientHeight }) => clientHeight);
  const height = await gridHeight();
  await openViewer(page, 'a1.jpg');
  expect(await gridHeight()).toBe(height);
  await setStore(page, { filterBarExpanded: false });
});

it('shows all eight orientations upright, with the focus box on the subject', async () => {
  await openViewer(page, 'turned1.jpg');
  for (const orientation of ORIENTATIONS) {
    const name = `turned${orientation}.jpg`;
    await shownPicture(page, name).waitFor();
    const { info } = await sharp(await sharp(folder.file(name)).autoOrient().toBuffer())
      .trim({ threshold: 60 })
      .toBuffer({ resolveWithObject: true });
    const [width, height] = orientation < 5 ? [600, 400] : [400, 600];
    const subject = [
      info.width / 2 - (info.trimOffsetLeft ?? 0) - width / 2,
      info.height / 2 - (info.trimOffsetTop ?? 0) - height / 2,
    ];
    const [x, y] = await focusFromCentre();
    expect(Math.atan2(y, x), name).toBeCloseTo(Math.atan2(subject[1] ?? 0, subject[0] ?? 0), 1);
    await expectSubjectInFocus();
    await page.keyboard.press('ArrowRight');
  }
});

it('shows what is left of a photo, or says what is wrong with which file, and goes on', async () => {
  await openViewer(page, 'cut.jpg');
  await step('ArrowLeft', 'bad4-good.jpg');
  rmSync(folder.file('bad1-gone.jpg'));
  for (const text of [
    'bad3-bare.nef holds no preview',
    'bad2-text.jpg could not be read',
    'bad1-gone.jpg was not found',
  ]) {
    await page.keyboard.press('ArrowLeft');
    await viewer().getByText(text).waitFor();
  }
  await step('ArrowLeft', 'a3.jpg');
});

it('draws a saved edit once, and keeps the focus box on the subject', async () => {
  const file = JSON.stringify(folder.file('edited.jpg'));
  const params = JSON.stringify({ rotation: 8, transformH: 30, saturation: -100 });
  const crop = JSON.stringify({ cropRect: { x: 0.4, y: 0.4, w: 0.6, h: 0.5 }, autoCropEnabled: false });
  await page.evaluate(`vexaAPI.editParamsSet(${file}, '${params}', '${crop}')`);
  await page.evaluate(`__kivoFileStore.getState().addEditedFilePath(${file})`);
  await openViewer(page, 'edited.jpg');
  const showsKind = (kind: string) => page.locator(`[data-picture="${kind}"]`).waitFor();
  await showsKind('edited');
  await expectSubjectInFocus();
  await viewer().getByText('300 × 240').waitFor();
  const stored = () => page.evaluate<{ ok: boolean }>(`vexaAPI.exportGetEditedPreview(${file})`);
  await expect.poll(stored).toMatchObject({ ok: true });
  const first = await stored();

  await viewer().getByRole('button', { name: 'Original' }).click();
  await showsKind('original');
  await viewer().getByRole('button', { name: 'Edited', exact: true }).click();
  await showsKind('edited');
  await expectSubjectInFocus();
  expect(await stored()).toEqual(first);
});

it('draws the edit of a RAW file that was shot at 1:1 in its true size, and with what its JPEG lacks', async () => {
  const file = JSON.stringify(folder.file('square.dng'));
  const store = (cropRect: object) => {
    const crop = JSON.stringify({ cropRect, sourceCropRect: SHOT_AS });
    return page.evaluate(`vexaAPI.editParamsSet(${file}, '{"saturation":-100}', '${crop}')`);
  };
  await store(SHOT_AS);
  await page.evaluate(`__kivoFileStore.getState().addEditedFilePath(${file})`);
  await openViewer(page, 'square.dng');
  await page.locator('[data-picture="edited"]').waitFor();
  await viewer().getByText('200x200').waitFor();
  expect(await viewer().getByText('Crop Size').count()).toBe(0);
  const drawn = async () => {
    const stored = await page.evaluate<{ path?: string }>(`vexaAPI.exportGetEditedPreview(${file})`);
    if (!stored.path) return;
    const { data, info } = await sharp(stored.path).raw().toBuffer({ resolveWithObject: true });
    return { size: [info.width, info.height], hasBlackEdge: (data[0] ?? 0) < 20 };
  };
  await expect.poll(drawn).toEqual({ size: [200, 200], hasBlackEdge: false });

  await page.evaluate('__kivoFileStore.getState().closeViewer()');
  await store({ x: 0, y: 0, w: 1, h: 1 });
  await openViewer(page, 'square.dng');
  await expect.poll(drawn).toEqual({ size: [320, 220], hasBlackEdge: false });
});

it('hands the editor a preview whose pixels are upright, and nothing from outside the library', async () => {
  const load = (file: string) =>
    page.evaluate(`fetch((globalThis.__localShell?.mediaBase ?? 'kivoma-video://media/') + ${JSON.stringify(encodeURIComponent(file))} + '?preview=1&upright')
      .then(async (answer) => answer.ok ? createImageBitmap(await answer.blob()).then(({ width }) => width) : answer.status)`);
  expect(await load(folder.file('turned6.jpg'))).toBe(400);
  expect(await load(folder.file('../elsewhere.jpg'))).toBe(403);
});

it('leaves the keys to the grid when the shown variant is deleted', async () => {
  await page.evaluate(`(async () => {
    const store = __kivoFileStore.getState();
    const { variantId } = await store.createEditVariant(${JSON.stringify(folder.file('a1.jpg'))});
    store.openPreviewForFile('kivoma-variant://' + encodeURIComponent(variantId), 'preview');
    await store.deleteEditVariant(variantId);
  })()`);
  await card(page, 'a3.jpg').click();
  await page.keyboard.press('Q');
  expect(await page.evaluate('__kivoFileStore.getState().fileColorLabels.size')).toBe(1);
});
