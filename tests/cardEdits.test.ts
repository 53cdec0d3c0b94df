import { mkdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { RequestName } from '../bridge/contract/index.ts';
import { makeTemporaryFolder } from '../common/testing/temporaryFolder.ts';
import { type Launched, launchApplication } from './support/launchApplication.ts';

const root = makeTemporaryFolder();
const photos = path.join(root, 'Walk');
const [first, second, third] = [
  path.join(photos, '1.jpg'),
  path.join(photos, '2.jpg'),
  path.join(photos, '3.jpg'),
];
let running: Launched;

const plain = (background: string) =>
  sharp({ create: { width: 60, height: 40, channels: 3, background } }).jpeg();
const redPicture = async () => (await plain('red').toBuffer()).toString('base64');
const card = (file: string) => running.page.locator('article', { hasText: path.basename(file) });

const ask = (name: RequestName, ...sent: unknown[]) =>
  running.page.evaluate((call) => Object(globalThis).vexaAPI[call.name](...call.sent), { name, sent });

/** As the editor does once it has drawn the stored edit. */
async function savePictures(file: string): Promise<void> {
  const { updatedAt } = await ask('editParamsGet', file);
  for (const name of ['exportSaveEditedPreview', 'exportSaveEditedThumb'] as const)
    expect(await ask(name, file, await redPicture(), updatedAt)).toMatchObject({ ok: true });
}

async function choose(file: string, entry: string, confirmation?: string): Promise<void> {
  await card(file).click({ button: 'right' });
  await running.page.getByRole('menuitem', { name: entry }).click();
  if (confirmation) await running.page.getByRole('button', { name: confirmation, exact: true }).click();
}

async function isThumbnailRed(file: string): Promise<boolean> {
  const thumbnail = await ask('getThumbnailPath', file);
  return (await sharp(readFileSync(thumbnail.path)).stats()).dominant.r > 200;
}

beforeAll(async () => {
  mkdirSync(photos);
  for (const file of [first, second, third])
    await plain('teal').withMetadata({ orientation: 3 }).toFile(file);
  running = await launchApplication({ userData: path.join(root, 'data') });
  await running.answerDialogs([photos]);
  await running.page.getByRole('button', { name: 'Add Folder' }).click();
  for (const file of [first, second, third]) await card(file).locator('img[src*="thumb"]').waitFor();
});

afterAll(() => running[Symbol.asyncDispose]());

it('copies an edit onto the selected stills, draws it in a rescan, and removes it with its pictures', async () => {
  await ask('editParamsSet', first, '{"exposure":1,"tint":5}', '{"pictureControl":"vivid"}');
  await ask('editParamsSet', second, '{"exposure":2}', null);
  await running.page.reload();
  await savePictures(second);
  expect(await ask('exportGetEditedPreview', second)).toMatchObject({ ok: true, hasThumbnail: true });

  await choose(first, 'Copy Edit');
  await card(second).click();
  await card(third).click({ modifiers: ['Control'] });
  await choose(third, 'Paste Edit (3 params) → 2 file(s)', 'Paste');
  await expect.poll(() => ask('editParamsListPaths')).toHaveLength(3);
  expect(JSON.parse((await ask('editParamsGet', third)).paramsJson)).toMatchObject({ exposure: 1, tint: 5 });
  await expect.poll(() => ask('exportGetEditedPreview', second)).toEqual({ ok: false });
  await choose(third, 'Rescan');
  const pictures = () => ask('exportGetEditedPreview', third);
  await expect.poll(pictures).toMatchObject({ ok: true, hasThumbnail: true });

  await savePictures(third);
  expect(await isThumbnailRed(third)).toBe(true);
  await choose(third, 'Remove Edit', 'Remove Edit');
  await expect.poll(() => ask('editParamsListPaths')).toEqual([first]);
  await expect.poll(() => isThumbnailRed(third)).toBe(false);
});

it('does not turn the thumbnail of an edit when the metadata is read again, as it is for a GPX position', async () => {
  await ask('editParamsSet', first, '{"exposure":1}', null);
  await savePictures(first);
  await ask('clearMetadataCache', [first]);
  await ask('getMetadata', first);
  expect(await ask('getThumbnailPath', first)).toMatchObject({ preRotated: true });
  expect(await isThumbnailRed(first)).toBe(true);
});

it('has no place for the thumbnail of an edit variant', async () => {
  const answer = await ask('exportSaveEditedThumb', 'kivoma-variant://1', await redPicture(), 1);
  expect(answer).toEqual({ ok: false, error: 'No thumbnail path found' });
});
