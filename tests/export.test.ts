/*
 * Exports pictures from the running application and examines the files that come out: their names,
 * sizes, colours and tags. Some tests go through the export dialog, while others put files
 * straight into the store's queue and wait until it is done. Native questions are answered by
 * replies that are set up beforehand. The output folder is emptied before each test, but the
 * photos, their stored edits and the last export settings carry over, so the order of the tests
 * matters.
 */
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { mean, range } from 'es-toolkit';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { contract } from '../bridge/contract/index.ts';
import { type EditVariant, editVariantDisplayPath } from '../common/edit/editVariant.ts';
import { DEFAULT_EXPORT_SETTINGS, type ExportSettings } from '../common/export/exportSettings.ts';
import { sampleMedia } from '../common/testing/sampleMedia.ts';
import { syntheticDng } from '../common/testing/syntheticDng.ts';
import { hasExiftool, tagsOf } from '../main/export/testing/exampleExports.ts';
import { compose } from './support/compose.ts';
import { editorPicture, openEditor } from './support/editor.ts';
import { holdNextMessage } from './support/electronDialogs.ts';
import type { Launched } from './support/launchApplication.ts';
import { card, launchWithFolder, photoFolder, writePhoto } from './support/viewer.ts';

const [photos, out] = [photoFolder(), photoFolder()];
const heif = sampleMedia('heif/sony-a7cii-rotated.hif');
let running: Launched;
let page: Page;

const PATIENCE = { timeout: 60_000 };
const dialog = () => page.getByRole('dialog');
const button = (name: string) => dialog().getByRole('button', { name, exact: true }).last();
/**
 * Sorted, since the order in which a folder lists its files is not fixed.
 */
const exported = () => readdirSync(out.path).toSorted();
/**
 * Leaves out the folder chooser, which is among the recorded dialogs as well.
 */
const messages = async () => (await running.shownDialogs()).filter(({ kind }) => kind === 'message');
/**
 * The flag is also false before a run begins, so this only means something after the files have
 * been queued.
 */
const queueIsDone = () =>
  expect.poll(() => page.evaluate('__kivoFileStore.getState().exportQueueProcessing'), PATIENCE).toBe(false);
/**
 * The edit and the crop state are each turned into JSON text, and the list of arguments once more
 * as a whole. The page thus gets strings, and quotes or backslashes in a path do no harm.
 */
const storeEdit = (displayPath: string, params: object, cropState: object) =>
  page.evaluate(
    `vexaAPI.editParamsSet(...${JSON.stringify([displayPath, JSON.stringify(params), JSON.stringify(cropState)])})`,
  );

async function enqueue(filePaths: string[], given: Partial<ExportSettings> = {}): Promise<void> {
  const settings = { ...DEFAULT_EXPORT_SETTINGS, outputDir: out.path, ...given };
  await page.evaluate(
    `__kivoFileStore.getState().enqueueExport(...${JSON.stringify([filePaths, settings])})`,
  );
  await queueIsDone();
}

/** The resolution must be "Custom" already. */
async function exportByDialog(name: string, longEdge: number): Promise<void> {
  await card(page, name).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Export 1 file(s)' }).click();
  await dialog().waitFor();
  // Answers come in order, so after this one the dialog has loaded the saved settings.
  await page.evaluate('vexaAPI.exportGetSettings()');
  await dialog().getByRole('textbox').fill(String(longEdge));
  await button('Export 1 file(s)').click();
  await dialog().waitFor({ state: 'detached' });
}

/**
 * Sends the message that a press on the controller would cause, without such a device. The channel
 * goes along as an argument, because the function runs in the main process.
 */
const pressExportAsLast = () =>
  running.app.evaluate(
    ({ BrowserWindow }, channel) =>
      BrowserWindow.getAllWindows()[0]?.webContents.send(channel, { command: 'browse-export-last' }),
    contract.onLoupedeckCommand.channel,
  );

async function sizeOf(name: string): Promise<string> {
  // The bytes are read first, as sharp may remember what it has decoded from a path, and output
  // names recur from test to test.
  const { width, height } = await sharp(readFileSync(out.file(name))).metadata();
  return `${width}x${height}`;
}

const plainJpeg = (width: number, height: number, background = 'teal') =>
  sharp({ create: { width, height, channels: 3, background } })
    .jpeg()
    .toBuffer();

/** Two photos that tell when they were taken. */
async function fillJune(background: string, takenAt: string): Promise<void> {
  // Fails if the folder exists, so a former June has to be renamed before this is called again.
  mkdirSync(photos.file('June'));
  for (const name of ['edited.jpg', 'plain.jpg'])
    await sharp({ create: { width: 60, height: 40, channels: 3, background } })
      .withExif({ IFD2: { DateTimeOriginal: takenAt } })
      .jpeg()
      .toFile(photos.file(`June/${name}`));
}

/** A DNG whose sensor data is compressed in a way that nothing reads. */
function undevelopableDng(preview: Buffer): Buffer {
  const dng = syntheticDng({ width: 600, height: 400, preview });
  const uncompressed = Buffer.from([3, 1, 3, 0, 1, 0, 0, 0, 1, 0]);
  // Overwrites the last two of the ten bytes just searched for. The search runs from the end, so
  // an earlier match stays untouched.
  dng.writeUInt16LE(4711, dng.lastIndexOf(uncompressed) + 8);
  return dng;
}

beforeAll(async () => {
  await writePhoto(photos.file('a.jpg'));
  await writePhoto(photos.file('b.jpg'), { orientation: 6 });
  writeFileSync(photos.file('c.dng'), syntheticDng({ width: 600, height: 400 }));
  // This DNG and the next differ only in their embedded JPEG: 600 × 400 is as large as the sensor
  // picture, 300 × 200 is not.
  writeFileSync(photos.file('full.dng'), undevelopableDng(await plainJpeg(600, 400)));
  writeFileSync(photos.file('small.dng'), undevelopableDng(await plainJpeg(300, 200)));
  await writePhoto(photos.file('turned.jpg'), { orientation: 8 });
  await writePhoto(photos.file('inverted.jpg'), { orientation: 3 });
  await writePhoto(photos.file('mirrored.jpg'), { orientation: 7 });
  // Stored upright and turned by its orientation, so it is shown lying, at 600 × 400.
  await writePhoto(photos.file('standing.jpg'), { width: 400, height: 600, orientation: 6 });
  writeFileSync(photos.file('portrait.dng'), syntheticDng({ width: 600, height: 400, orientation: 6 }));
  const crop = { x: 60, y: 20, w: 480, h: 340 };
  writeFileSync(photos.file('cropped.dng'), syntheticDng({ width: 600, height: 400, crop }));
  const zoomed = {
    width: 600,
    height: 400,
    scene: (x: number, y: number) => {
      // The crop takes 210 of 600 and 140 of 400, which is 0.35 each way. It therefore lies wholly
      // within the dark 0.36, and the bright rest must not influence the result.
      const light = Math.max(x, y) < 0.36 ? 0.05 : 0.6;
      return [light, light, light] as const;
    },
    crop: { x: 0, y: 0, w: 210, h: 140 },
    preview: await plainJpeg(210, 140, 'rgb(63, 63, 63)'),
  };
  writeFileSync(photos.file('zoomed.dng'), syntheticDng(zoomed));
  if (existsSync(heif)) copyFileSync(heif, photos.file('d.hif'));
  await fillJune('blue', '2024:06:01 10:00:00');
  // Noise compresses badly, which makes the target size in a later test a real limit.
  const noise = { type: 'gaussian', mean: 128, sigma: 40 } as const;
  await sharp({ create: { width: 1200, height: 900, channels: 3, background: 'gray', noise } })
    .withExif({ IFD2: { LensModel: '50mm' } })
    .jpeg({ quality: 100 })
    .toFile(photos.file('noise.jpg'));
  running = await launchWithFolder(photos.path);
  page = running.page;
  await card(page, 'small.dng').waitFor();
});

beforeEach(() => {
  // A file left over from an earlier test would bring up the question about existing files, or
  // appear in the next listing.
  for (const name of exported()) rmSync(out.file(name));
});

afterAll(async () => {
  await running.quit();
  for (const folder of [photos, out]) folder[Symbol.dispose]();
});

it('exports from the dialog, asks about a file that is there, and retries one that failed', async () => {
  await card(page, 'a.jpg').click();
  for (const name of ['b.jpg', 'c.dng']) await card(page, name).click({ modifiers: ['ControlOrMeta'] });
  await card(page, 'a.jpg').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Export 3 file(s)' }).click();
  // Nothing can be exported until an output folder has been chosen.
  expect(await button('Export 3 file(s)').isDisabled()).toBe(true);
  await running.answerDialogs([out.path]);
  await button('Choose...').click();
  await dialog().getByText(out.path).waitFor();

  await button('Custom').click();
  const longEdge = dialog().getByRole('textbox');
  // 100 is the smallest long edge: a lower number is raised to it when Enter is pressed.
  await longEdge.fill('50');
  await longEdge.press('Enter');
  expect(await longEdge.inputValue()).toBe('100');
  // The second character is the letter O. It is dropped, and 3, 0 and 0 remain.
  await longEdge.fill('3O00');
  expect(await longEdge.inputValue()).toBe('300');
  await longEdge.selectText();
  // Enters full-width digits through an input method. The field must turn them into plain ones.
  await compose(page, '３００');
  expect(await longEdge.inputValue()).toBe('300');

  writeFileSync(out.file('a_edited.jpg'), 'older');
  // The file is away until the warning about it is shown.
  renameSync(photos.file('b.jpg'), photos.file('b.away'));
  // Wraps the native message box in the main process. When the message that offers Retry arrives,
  // the file is moved back and the wrapper removes itself, then the call goes on to the former
  // function. The options are looked up from the end, since a window may come before them.
  await running.app.evaluate(({ dialog: native }, [away = '', back = '']) => {
    const { showMessageBox } = native;
    native.showMessageBox = (...args: unknown[]) => {
      if (JSON.stringify(args.at(-1)).includes('Retry')) {
        // The function is sent over as text and can't use the imports of this file, so it fetches
        // the file system module itself.
        process.getBuiltinModule('fs').renameSync(away, back);
        native.showMessageBox = showMessageBox;
      }
      return Reflect.apply(showMessageBox, native, args);
    };
  }, ['b.away', 'b.jpg'].map(photos.file));
  // Replies are used in the order of the questions: the existing a_edited.jpg first, the failed
  // b.jpg after it.
  await running.answerDialogs('Skip', 'Retry');
  await button('Export 3 file(s)').click();
  await dialog().waitFor({ state: 'detached' });
  await running.app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.minimize());
  await queueIsDone();
  const isOutOfSight = await running.app.evaluate(({ BrowserWindow }) =>
    BrowserWindow.getAllWindows()[0]?.isMinimized(),
  );
  // Minimised during the run, the window must have come back by its end.
  expect(isOutOfSight).toBe(false);

  expect((await messages()).map(({ options }) => options)).toMatchObject([
    { message: '"a_edited.jpg" already exists.' },
    { message: 'Export failed', detail: expect.stringContaining('b.jpg: The file or folder was not found') },
  ]);
  expect(exported()).toEqual(['a_edited.jpg', 'b_edited.jpg', 'c_edited.jpg']);
  expect(readFileSync(out.file('a_edited.jpg'), 'utf8')).toBe('older');
  // A long edge of 300 halves both photos. b.jpg is turned by its orientation, so for it the long
  // edge is the height.
  expect([await sizeOf('c_edited.jpg'), await sizeOf('b_edited.jpg')]).toEqual(['300x200', '200x300']);
  // A long run goes on while its user is away.
  const isKeptAwake = await running.app.evaluate(({ powerSaveBlocker }) =>
    [0, 1].some((id) => powerSaveBlocker.isStarted(id)),
  );
  expect(isKeptAwake).toBe(true);
});

it('exports the selection as the editor shows it, with the last settings, at the press of a controller', async () => {
  await openEditor(page, 'a.jpg');
  await page.getByRole('slider', { name: 'Saturation', exact: true }).last().fill('-100');
  // The saturation has just been set in the open editor, and no step here saves it. The export has
  // to include it all the same.
  await pressExportAsLast();
  // Until the file has been written in full, reading its size throws or gives another result, so
  // the check is repeated. 300 is the long edge chosen in the test before.
  await vi.waitFor(async () => expect(await sizeOf('a_edited.jpg')).toBe('300x200'), PATIENCE);
  await queueIsDone();
  await page.evaluate('__kivoFileStore.getState().setStillPreviewPath(null)');
  // The photo is blue. Without saturation, little of that is left.
  const { channels } = await sharp(readFileSync(out.file('a_edited.jpg'))).stats();
  const [red = 0, , blue = 0] = channels.map((channel) => channel.mean);
  expect(blue - red).toBeLessThan(20);
});

it('gives files that have to wait the settings that were chosen for them', async () => {
  // The question about this file holds the queue, as a long run would.
  writeFileSync(out.file('a_edited.jpg'), 'older');
  const answerSkip = await holdNextMessage(running.app, 1);
  try {
    await exportByDialog('a.jpg', 300);
    await exportByDialog('turned.jpg', 150);
    await card(page, 'inverted.jpg').click();
    await pressExportAsLast();
    // The controller uses the last settings, at this point a long edge of 150. Its file must be in
    // the queue before the next dialog changes that to 450.
    await expect.poll(() => page.evaluate('__kivoFileStore.getState().exportQueue.length')).toBe(2);
    await exportByDialog('c.dng', 450);
  } finally {
    // Also runs when a step above fails, because the queue would otherwise stay stuck on the
    // question and block the tests after it.
    await answerSkip();
  }
  await queueIsDone();
  const sizes = await Promise.all(['turned_edited.jpg', 'inverted_edited.jpg', 'c_edited.jpg'].map(sizeOf));
  expect(sizes).toEqual(['100x150', '150x100', '450x300']);
});

it('exports an edit variant with its own edit, under its label and with the data of its file', async () => {
  const { variantId, label } = await page.evaluate<EditVariant>(
    `__kivoFileStore.getState().createEditVariant(${JSON.stringify(photos.file('b.jpg'))})`,
  );
  const displayPath = editVariantDisplayPath(variantId);
  // Seen upright, b.jpg is 400 × 600, so half its width gives 200 × 600.
  await storeEdit(displayPath, {}, { cropRect: { x: 0, y: 0, w: 0.5, h: 1 } });
  await enqueue([displayPath]);
  const name = `b_${label.replaceAll(' ', '_')}_edited.jpg`;
  expect(await sizeOf(name)).toBe('200x600');
  // The tags are checked only where ExifTool is installed. Orientation must be 1, as the pixels
  // have already been turned.
  if (hasExiftool)
    expect(tagsOf(readFileSync(out.file(name)))).toMatchObject({
      Validate: '0 0 0',
      Model: 'ILCE-1',
      Orientation: 1,
    });
});

it('tells the photos of a folder from those of a former one of its name, whose exports and edits stay', async () => {
  const inJune = ['edited.jpg', 'plain.jpg'].map((name) => photos.file(`June/${name}`));
  const firstExports = ['edited_edited.jpg', 'plain_edited.jpg'];
  // In latin1 each byte becomes one character, so comparing the strings compares the files byte by
  // byte.
  const content = () => firstExports.map((name) => readFileSync(out.file(name), 'latin1'));
  await storeEdit(photos.file('June/edited.jpg'), { exposure: 1 }, {});
  await enqueue(inJune);
  const before = content();
  renameSync(photos.file('June'), photos.file('Coast'));
  await fillJune('red', '2024:07:01 10:00:00');

  // The first attempt must be refused: the stored edit of edited.jpg belongs to the photo that is
  // now in Coast. The names in the output folder stay the same.
  await running.answerDialogs('Close');
  await enqueue(inJune);
  expect((await messages()).at(-1)?.options.detail).toMatch(
    /^edited.jpg: .*another photo has taken its place/,
  );
  expect(exported()).toEqual(firstExports);
  // Waits until the new photos are in the file list. From then on the same request goes through.
  await expect
    .poll(() => page.evaluate('__kivoFileStore.getState().files.map(({ filePath }) => filePath)'), PATIENCE)
    .toEqual(expect.arrayContaining(inJune));
  await enqueue(inJune);
  expect(content()).toEqual(before);
  const [edited, plain] = ['edited_edited_2.jpg', 'plain_edited_2.jpg'].map((name) =>
    readFileSync(out.file(name), 'latin1'),
  );
  // Both new photos have the same content, so equal exports show that the former photo's exposure
  // was not applied to its namesake. The new files take the suffix _2 beside the old ones.
  expect(edited).toBe(plain);
});

it('exports a RAW file within the camera’s own crop, though nobody has edited it', async () => {
  await enqueue([photos.file('cropped.dng')]);
  expect(await sizeOf('cropped_edited.jpg')).toBe('480x340');
});

it('makes the dark corner that a digital zoom has kept as light as the camera has', async () => {
  await enqueue([photos.file('zoomed.dng')]);
  const { channels } = await sharp(readFileSync(out.file('zoomed_edited.jpg'))).stats();
  // 63 is the grey of the embedded JPEG, which tells how light the camera made the picture. A
  // difference of less than 4 is allowed.
  expect(channels[1]?.mean).toSatisfy((mean) => Math.abs(mean - 63) < 4);
});

it('stays just under a target size', async () => {
  await enqueue([photos.file('noise.jpg')], { quality: 'target-size', targetSizeMb: 1 });
  // The megabyte is taken as 1,000,000 bytes. The lower bound makes sure that the quality was not
  // reduced further than needed.
  expect(readFileSync(out.file('noise_edited.jpg')).length).toSatisfy((size) => size > 850_000 && size < 1e6);
});

it('exports a RAW file that nothing develops from its embedded JPEG, when that is of full size', async () => {
  await running.answerDialogs('Close');
  // Neither file can be developed. full.dng falls back to its JPEG, while small.dng fails, since a
  // picture of half the size would pass for the real one.
  await enqueue(['full.dng', 'small.dng'].map(photos.file));
  expect(exported()).toEqual(['full_edited.jpg']);
  expect((await messages()).at(-1)?.options.detail).toMatch(/^small.dng: No installed engine/);
  await dialog().getByText('1 file(s) exported from the embedded JPEG').waitFor();
  await dialog().getByText('full.dng').waitFor();
  await button('Close').click();
});

it.for([
  ['a.jpg', 0],
  ['turned.jpg', 1],
  ['inverted.jpg', 0],
  ['mirrored.jpg', 0],
  ['standing.jpg', 0],
  ['c.dng', 0],
  ['portrait.dng', 3],
  ['d.hif', 0],
] as const)('exports %s, turned %i times, as the editor shows it', async ([name, turns], { skip }) => {
  // The HEIF sample may be absent, and then only its row is skipped.
  skip(!existsSync(photos.file(name)));
  const cropRect = { x: 0.1, y: 0.05, w: 0.8, h: 0.85 };
  // The quarter turns come on top of the file's own orientation, and the 4 degrees set with them
  // on top of both.
  const cropState = { cropRect, cropPreset: 'free', autoCropEnabled: true, baseRotationDelta90: turns };
  await storeEdit(photos.file(name), { exposure: 0.5, saturation: -30, rotation: 4 }, cropState);
  await openEditor(page, name);
  const shown = await smallCopyOf(await editorPicture(page).screenshot());
  await page.evaluate('__kivoFileStore.getState().setStillPreviewPath(null)');

  await enqueue([photos.file(name)], { resolution: 'custom', customPx: 600 });
  // The output folder was emptied before this row, so the first name is the file just written.
  const written = await smallCopyOf(readFileSync(out.file(exported()[0] ?? '')));
  // Compares 24 × 24 pixels of three channels, 1,728 values in all. At this size fine detail and
  // compression hardly count, while a shift, a wrong turn or another tone does.
  const differences = range(shown.length).map((at) => Math.abs(shown.readUInt8(at) - written.readUInt8(at)));
  expect(mean(differences)).toBeLessThan(2);
  // A white square in the wrong place would hardly change the mean.
  expect(Math.max(...differences)).toBeLessThan(40);
});

/** By way of a PNG: a JPEG would be shrunk as it is decoded, in whole blocks, which shifts the picture. */
const smallCopyOf = async (picture: Buffer) =>
  sharp(await sharp(picture).png().toBuffer())
    .resize(24, 24, { fit: 'fill' })
    .removeAlpha()
    .raw()
    .toBuffer();
