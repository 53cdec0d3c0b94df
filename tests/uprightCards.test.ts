// Whatever is done to a photo, its card shows it upright, and as it was developed.
import { appendFileSync, existsSync, readFileSync, writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { RequestName } from '../bridge/contract/index.ts';
import { sampleMedia } from '../common/testing/sampleMedia.ts';
import { editor, editorReady, openEditor } from './support/editor.ts';
import { type Launched, launchApplication } from './support/launchApplication.ts';
import { button, card, launchWithFolder, photoFolder, setStore } from './support/viewer.ts';

/** How far to the right the camera turned the picture before it stored it, by orientation. */
const TURNS = { 1: 0, 3: 180, 6: 270 };
const HEIC = sampleMedia('heif/constructed-10bit-422.heic');

const photos = photoFolder();
const userData = photoFolder();
const names = Object.keys(TURNS).map((orientation) => `${orientation}.jpg`);
if (existsSync(HEIC)) names.push('phone.heic');
let running: Launched;

const ask = (name: RequestName, ...sent: unknown[]) =>
  running.page.evaluate((call) => Object(globalThis).vexaAPI[call.name](...call.sent), { name, sent });

async function writePhoto(orientation: string, turn: number): Promise<void> {
  const [width, height] = turn % 180 === 0 ? [300, 200] : [200, 300];
  const quarter = (background: string, left: number, top: number) => ({
    input: { create: { width: width / 2, height: height / 2, channels: 3 as const, background } },
    left: left * (width / 2),
    top: top * (height / 2),
  });
  const upright = await sharp({ create: { width, height, channels: 3, background: 'grey' } })
    .composite([quarter('#802020', 0, 0), quarter('#208020', 1, 0), quarter('#202080', 0, 1)])
    .png()
    .toBuffer();
  await sharp(upright)
    .rotate(turn)
    .withMetadata({ orientation: Number(orientation) })
    .jpeg()
    .toFile(photos.file(`${orientation}.jpg`));
}

/** A phone's HEIC whose turn stands in its Exif data alone. */
function writeHeic(): void {
  const heic = readFileSync(HEIC);
  const orientation = heic.indexOf(Buffer.from([0x12, 0x01, 3, 0, 1, 0, 0, 0, 1, 0]));
  heic[orientation + 8] = 6;
  writeFileSync(photos.file('phone.heic'), heic);
}

/**
 * The colours of the four quarters of the picture on a card, and whether the last one is bright. Here it is 128 in the
 * plain JPEGs, and 149 or 151 in the HEIC, as the system's graphics library scales it.
 */
async function shownOn(name: string): Promise<string> {
  const surface = card(running.page, name).locator('div[data-kind="still"]');
  const { data, info } = await sharp(await surface.screenshot())
    .removeAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  const pixel = (x: number, y: number) => {
    const start = 3 * (Math.round(info.height / 2 + y) * info.width + Math.round(info.width / 2 + x));
    return [...data.subarray(start, start + 3)];
  };
  const step = info.height / 8;
  const quarters = [pixel(-step, -step), pixel(step, -step), pixel(-step, step), pixel(step, step)];
  const colours = quarters.map((levels) => {
    const strongest = Math.max(...levels);
    return strongest - Math.min(...levels) < 30
      ? 'grey'
      : ['red', 'green', 'blue'][levels.indexOf(strongest)];
  });
  return `${colours.join(' ')}, ${(quarters[3]?.[0] ?? 0) > 140 ? 'bright' : 'dark'}`;
}
const JPEG_LOOKS = { plain: 'red green blue grey, dark', edited: 'red green blue grey, bright' };
const HEIC_LOOKS = { plain: 'blue blue blue red, bright', edited: 'grey grey grey red, bright' };

async function looks(): Promise<string[]> {
  const found: string[] = [];
  for (const name of names) found.push(await shownOn(name));
  return found;
}

const expectedLooks = (look: keyof typeof JPEG_LOOKS) =>
  names.map((name) => (name.endsWith('.heic') ? HEIC_LOOKS : JPEG_LOOKS)[look]);

async function setExposure(page: Page, stops: number): Promise<void> {
  const exposure = page.locator('[data-slider="exposure"] input');
  await exposure.fill(String(stops));
  await exposure.blur();
}

/** Goes through all photos in an open editor, which saves each when it is left. */
async function inEditor(page: Page, change: () => Promise<void>): Promise<void> {
  for (const name of names) {
    await editorReady(page, name);
    await change();
    await page.keyboard.press('ArrowRight');
  }
  await page.keyboard.press('ArrowLeft');
}

async function closeEditor(): Promise<void> {
  await setStore(running.page, { stillPreviewPath: null });
  await editor(running.page).waitFor({ state: 'detached' });
}

/** Chooses an entry in the menu of the selected cards. */
async function choose(entry: string, confirmation?: string): Promise<void> {
  const [first = '', ...others] = names;
  await card(running.page, first).click();
  for (const name of others) await card(running.page, name).click({ modifiers: ['ControlOrMeta'] });
  await card(running.page, first).click({ button: 'right' });
  await running.page.getByRole('menuitem', { name: entry }).click();
  if (confirmation) await button(running.page, confirmation).click();
}

/** Waits until every card has loaded its thumbnail anew. */
async function untilRenewed(act: () => Promise<unknown>): Promise<void> {
  const addresses = () =>
    running.page
      .locator('article img')
      .evaluateAll((images) => images.map((image) => image.getAttribute('src')));
  const before = await addresses();
  await act();
  const remaining = async () => (await addresses()).filter((address) => before.includes(address));
  await expect.poll(remaining, { timeout: 10_000 }).toEqual([]);
}

beforeAll(async () => {
  for (const [orientation, turn] of Object.entries(TURNS)) await writePhoto(orientation, turn);
  if (existsSync(HEIC)) writeHeic();
  running = await launchWithFolder(photos.path, { userData: userData.path });
});

afterAll(async () => {
  await running[Symbol.asyncDispose]();
  for (const folder of [photos, userData]) folder[Symbol.dispose]();
});

it.each<[action: string, look: 'plain' | 'edited', act: () => Promise<unknown>]>([
  ['are added', 'plain', async () => {}],
  [
    'are edited',
    'edited',
    async () => {
      const [first = ''] = names;
      await openEditor(running.page, first);
      await inEditor(running.page, () => setExposure(running.page, 1));
      await closeEditor();
    },
  ],
  ['are scanned again', 'edited', () => untilRenewed(() => choose('Rescan'))],
  [
    'are written into by another program',
    'edited',
    () =>
      untilRenewed(async () => {
        for (const name of names) appendFileSync(photos.file(name), 'keywords');
        await running.page.evaluate(`vexaAPI.scanFoldersDelta([${JSON.stringify(photos.path)}])`);
      }),
  ],
  [
    'get a position from a track',
    'edited',
    async () => {
      const filePaths = names.map(photos.file);
      const match = {
        latitude: 43,
        longitude: 5,
        gpsTime: null,
        captureTime: '',
        deltaMs: 0,
        method: 'nearest',
      };
      const rows = filePaths.map((filePath) => ({ filePath, sourcePath: '/walk.gpx', ...match }));
      await ask('gpxApplyImport', rows);
      await ask('clearMetadataCache', filePaths);
      await running.page.evaluate(`vexaAPI.batchLoadMetadata(${JSON.stringify(filePaths)})`);
      const latitudes = `${JSON.stringify(filePaths)}.map((path) =>
        __kivoFileStore.getState().fileMetadataMap.get(path).latitude)`;
      await expect.poll(() => running.page.evaluate(latitudes)).toEqual(names.map(() => match.latitude));
    },
  ],
  [
    'are shown after a restart',
    'edited',
    async () => {
      await running.quit();
      running = await launchApplication({ userData: userData.path });
    },
  ],
  [
    'are reset in the editor',
    'plain',
    async () => {
      const [first = ''] = names;
      await openEditor(running.page, first);
      await inEditor(running.page, () => editor(running.page).getByText('Reset All').click());
      await closeEditor();
    },
  ],
  [
    'are edited in the second window',
    'edited',
    async () => {
      const [first = ''] = names;
      await setStore(running.page, { multiWindowEnabled: true });
      const opened = running.app.waitForEvent('window');
      await card(running.page, first).click();
      await running.page.keyboard.press('ControlOrMeta+e');
      const second = await opened;
      await inEditor(second, () => setExposure(second, 1));
    },
  ],
  ['lose their edits', 'plain', () => choose('Remove Edit', 'Remove Edit')],
])('shows photos upright and as they were developed when they %s', async (_action, look, act) => {
  await act();
  await expect.poll(looks).toEqual(expectedLooks(look));
});
