/*
 * Drives one launched application through Playwright over a folder of generated pictures, and
 * checks both what the editor draws and what it stores. The page and the folder are shared by the
 * tests, and stored edits carry over from one test to the next, so their order counts: 5.jpg must
 * still be without an edit in the first test, and is cropped only in a later one. Coordinates are
 * given as fractions of the shown picture and turned into window points just before the mouse uses
 * them.
 */
import { renameSync } from 'node:fs';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { editor, editorPicture, editorReady, openEditor, pressKeys, storedEdit } from './support/editor.ts';
import type { Launched } from './support/launchApplication.ts';
import { centreOf, colorAt, launchWithFolder, photoFolder, SUBJECT, writePhoto } from './support/viewer.ts';

const folder = photoFolder();
const NAMES = ['1.jpg', '2.jpg', '3.jpg', '4.jpg', '5.jpg'];
let running: Launched;
let page: Page;

const stored = (name: string) => storedEdit(page, folder.file(name));
const thumbnail = (name: string) => editor(page).getByRole('button', { name });

/**
 * Turns fractions of the picture into window coordinates: 0.5 in a box that starts at 100 and is
 * 800 wide gives 500. The box is measured at each call, so a point taken before a zoom or a crop
 * keeps its place in the window, not in the picture.
 */
async function placeInPicture({ x, y }: { x: number; y: number }) {
  const box = await editorPicture(page).boundingBox();
  if (!box) throw new Error('No picture is shown');
  return { x: box.x + x * box.width, y: box.y + y * box.height };
}

async function drag(from: { x: number; y: number }, to: { x: number; y: number }): Promise<void> {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(to.x, to.y, { steps: 2 });
  await page.mouse.up();
}

async function show(name: string): Promise<void> {
  await thumbnail(name).click();
  await editorReady(page, name);
}

/** Black and white squares of a pixel each, which any blending turns grey. */
async function writeFinePattern(filePath: string): Promise<void> {
  // The parity of column plus row picks the colour: index 0 gives 0, and index 2001, the first
  // pixel of the second row, gives 255. The caller's .png name matters, since a lossy format would
  // already blur the squares.
  const [width, height] = [2001, 1403];
  const squares = Uint8Array.from(
    { length: width * height },
    (_, at) => 255 * (((at % width) + Math.floor(at / width)) % 2),
  );
  await sharp(squares, { raw: { width, height, channels: 1 } }).toFile(filePath);
}

beforeAll(async () => {
  for (const name of NAMES) await writePhoto(folder.file(name), { width: 2400, height: 1600 });
  await writeFinePattern(folder.file('6.png'));
  running = await launchWithFolder(folder.path);
  page = running.page;
  await openEditor(page, '1.jpg');
});

afterAll(async () => {
  await running[Symbol.asyncDispose]();
  folder[Symbol.dispose]();
});

it('pastes the chosen settings onto three stills, the open one as an undo step', async () => {
  await show('1.jpg');
  // The last key opens the choice of settings to copy. Midtone Brightness is unticked there, which
  // is why the pasted edits must have brightness 0 beside exposure 1.
  await pressKeys(page, 'z', 'Shift+D', 'z', 'd', 'Escape', 'ControlOrMeta+c');
  await page.getByRole('checkbox', { name: 'Midtone Brightness' }).uncheck();
  await page.getByRole('button', { name: 'Copy 24 Parameters' }).click();
  await show('2.jpg');
  await thumbnail('4.jpg').click({ modifiers: ['Shift'] });
  await thumbnail('3.jpg').click({ button: 'right' });
  await expect
    .poll(() => page.getByRole('menuitem').allInnerTexts())
    .toEqual(['Paste to 3 selected', 'Export 3 selected...']);
  await page.getByRole('menuitem').first().click();

  // Undo has to wait until the paste is stored. It concerns the open still, 2.jpg, and the redo
  // must bring the paste back, since all three stills are checked for it.
  await expect.poll(() => stored('4.jpg')).not.toBeNull();
  await pressKeys(page, 'ControlOrMeta+z');
  await page.getByText('1 edited').waitFor({ state: 'detached' });
  await pressKeys(page, 'ControlOrMeta+y');
  await show('5.jpg');
  for (const name of ['2.jpg', '3.jpg', '4.jpg'])
    await expect.poll(() => stored(name)).toMatchObject({ exposure: 1, brightness: 0 });
  expect(await stored('5.jpg')).toBeNull();
});

it('zooms to 100 % with the clicked point staying under the pointer, and pans', async () => {
  await show('5.jpg');
  const subject = await placeInPicture(SUBJECT);
  await page.mouse.click(subject.x, subject.y);
  await page.getByText('View 100%').first().waitFor();
  // The darkest channel above 240 means nearly white. The same window point is tested before and
  // after the click, so the zoom must have kept it in place.
  await expect.poll(async () => Math.min(...(await colorAt(page, subject)))).toBeGreaterThan(240);

  const moved = { x: subject.x - 150, y: subject.y + 60 };
  await drag(subject, moved);
  await expect.poll(async () => Math.min(...(await colorAt(page, moved)))).toBeGreaterThan(240);
  expect(Math.max(...(await colorAt(page, subject)))).toBeLessThan(200);
});

it('shows each pixel of a cropped picture as it is at 100 %, wherever it is clicked', async () => {
  // These fractions miss whole pixels: 0.1003 of 2001 is 200.7. A crop drawn from there without
  // rounding would blend neighbours into grey.
  const crop = JSON.stringify({
    cropPreset: 'free',
    cropRect: { x: 0.1003, y: 0.0507, w: 0.8311, h: 0.9004 },
  });
  await page.evaluate(`vexaAPI.editParamsSet(${JSON.stringify(folder.file('6.png'))}, '{}', '${crop}')`);
  await show('6.png');
  for (const place of [
    { x: 0.31, y: 0.42 },
    { x: 0.713, y: 0.277 },
  ]) {
    const { x, y } = await placeInPicture(place);
    await page.mouse.click(x, y);
    await page.getByText('View 100%').first().waitFor();
    const clip = { x: Math.round(x), y: Math.round(y), width: 20, height: 20 };
    // Counts the levels strictly between 15 and 240 among the 400 pixels of the clip. A blend of
    // black and white falls in that range, so sharp squares give 0.
    const blurred = async () =>
      [
        ...(await sharp(await page.screenshot({ clip }))
          .greyscale()
          .raw()
          .toBuffer()),
      ].filter((level) => level > 15 && level < 240).length;
    await expect.poll(blurred).toBe(0);
    await page.getByRole('button', { name: 'Fit' }).click();
  }
});

it('crops by a handle and straightens by a drag beside the picture', async () => {
  await show('5.jpg');
  await pressKeys(page, 'c');
  // The drag ends halfway across but 0.9 of the way down, and yet both sides are expected near a
  // half: the crop keeps its proportions.
  await drag(await centreOf(page.locator('[data-handle="se"]')), await placeInPicture({ x: 0.5, y: 0.9 }));
  const beside = await placeInPicture({ x: 1.01, y: 0.3 });
  await drag(beside, { ...beside, y: beside.y + 30 });
  await pressKeys(page, 'Enter');
  await show('4.jpg');

  const half = expect.closeTo(0.5, 1);
  await expect.poll(() => stored('5.jpg')).toMatchObject({ cropRect: { w: half, h: half }, cropSize: 50 });
  expect((await stored('5.jpg'))?.rotation).toBeGreaterThan(1);
});

it('shows the new picture when another program has replaced the file', async () => {
  await show('3.jpg');
  await writePhoto(folder.file('new'), { width: 800, height: 600, orientation: 6, background: 'red' });
  // The new file is complete before the rename puts it in place, so no half-written picture can be
  // read under the old name.
  renameSync(folder.file('new'), folder.file('3.jpg'));
  await page.evaluate("window.dispatchEvent(new Event('focus'))");
  const greenInMiddle = async () => (await colorAt(page, await placeInPicture({ x: 0.5, y: 0.5 })))[1];
  await expect.poll(greenInMiddle).toBe(0);
  await page.getByText('Crop 600 × 800').waitFor();
});

it('keeps keys inside a dialog or a menu, which Escape closes alone', async () => {
  await show('1.jpg');
  await pressKeys(page, 'ControlOrMeta+c');
  await page.getByRole('dialog').waitFor();
  // Behind the dialog these keys would go to the next still and start cropping. The checks for
  // 1.jpg and for no crop handles show that neither happened.
  await pressKeys(page, 'ArrowRight', 'c', 'Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await editorPicture(page).click({ button: 'right' });
  await page.getByRole('menu').waitFor();
  await pressKeys(page, 'Escape');
  await page.getByRole('menu').waitFor({ state: 'detached' });

  await editorReady(page, '1.jpg');
  expect(await page.locator('[data-handle]').count()).toBe(0);
  await pressKeys(page, 'Escape');
  await editor(page).waitFor({ state: 'detached' });
});
