// The editor never loses what the user did, and never stores what they didn't.
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { contract } from '../bridge/contract/index.ts';
import { sampleMedia } from '../common/testing/sampleMedia.ts';
import { syntheticDng } from '../common/testing/syntheticDng.ts';
import { installStandIns } from '../main/decoders/testing/standIns.ts';
import { editor, editorPicture, editorReady, openEditor, pressKeys, storedEdit } from './support/editor.ts';
import { type Launched, launchApplication } from './support/launchApplication.ts';
import {
  button,
  card,
  centreOf,
  colorAt,
  launchWithFolder,
  photoFolder,
  setStore,
  writePhoto,
} from './support/viewer.ts';

const exposureOf = (page: Page) => page.locator('[data-slider="exposure"] input');
/**
 * Takes one pixel at the centre of the picture. Red alone is enough, because the test pictures are
 * grey.
 */
const shownRed = async (page: Page) => (await colorAt(page, await centreOf(editorPicture(page))))[0] ?? 0;
/** Grey 128, and the same one stop brighter. */
const [GREY, BRIGHT] = [128, 176];
/**
 * A precision of -0.9 allows a difference of 10 to the power 0.9, halved, which is just under 4.
 * For 176 that means about 172 to 180, so GREY and BRIGHT can't be mistaken for each other.
 */
const expectShown = (page: Page, level: number) => expect.poll(() => shownRed(page)).toBeCloseTo(level, -0.9);

/**
 * The sample may be absent on a machine. The tests that need it, and the copy made of it,
 * therefore ask existsSync first.
 */
const HEIF = sampleMedia('heif/constructed-10bit-422.heic');

/** A slider that has the keyboard's focus would keep the arrow keys for itself. */
async function setExposure(page: Page, stops: number): Promise<void> {
  await exposureOf(page).fill(String(stops));
  await exposureOf(page).blur();
}

/** As the rest of the window does it, without a word to the editor. */
async function closeEditor(page: Page): Promise<void> {
  // This waits only until the editor is gone, not until its edit is stored. Callers that read the
  // edit next have to poll for it.
  await setStore(page, { stillPreviewPath: null });
  await editor(page).waitFor({ state: 'detached' });
}

// These tests share one application, its folder and the edits already stored. The last of them
// cuts off the supply of pictures for good, so new tests belong before it.
describe('in one run', () => {
  const photos = photoFolder();
  const programs = photoFolder();
  let running: Launched;
  let page: Page;
  const stored = (name: string) => storedEdit(page, photos.file(name));

  beforeAll(async () => {
    for (const name of ['a', 'c']) await writePhoto(photos.file(`${name}.jpg`), { background: 'grey' });
    await writePhoto(photos.file('b.jpg'), { background: 'grey', orientation: 6 });
    // A side of 33,000 is more than the 32,768 at which even large texture limits end, while JPEG
    // still allows it.
    const panorama = { width: 33_000, height: 400, channels: 3, background: 'grey' } as const;
    await sharp({ create: panorama }).toFile(photos.file('k.jpg'));
    const preview = await sharp({ create: { width: 300, height: 200, channels: 3, background: 'grey' } })
      .jpeg()
      .toBuffer();
    // Four files get these same bytes, so only their names, the installed programs and the stored
    // choice of engine can lead them to different engines.
    const raw = syntheticDng({ width: 300, height: 200, scene: () => [0.2, 0.2, 0.2], preview });
    for (const name of ['f.dng', 'g.nef', 'h.arw', 'i.dng']) writeFileSync(photos.file(name), raw);
    if (existsSync(HEIF)) {
      // The buffer is a copy of the sample, which itself stays as it is. The number sits 6 bytes
      // after the start of the mark: 4 for its letters and 2 for the field before it.
      const heif = readFileSync(HEIF);
      // Marks its colours as HLG, which is number 18.
      heif.writeUInt16BE(18, heif.indexOf('nclx') + 6);
      writeFileSync(photos.file('j.heic'), heif);
    }
    installStandIns(programs.path, ['nikon-sdk-helper', 'Kivoma-AppleRaw']);
    running = await launchWithFolder(photos.path, { env: { KIVOMA_PROGRAMS: programs.path } });
    page = running.page;
  });
  afterAll(async () => {
    await running[Symbol.asyncDispose]();
    for (const folder of [photos, programs]) folder[Symbol.dispose]();
  });

  it('keeps an edit through A, B and back to A, and through closing; a portrait that was only seen gets none', async () => {
    await openEditor(page, 'a.jpg');
    await setExposure(page, 1);
    // The arrows leave a.jpg and come back at once, without waiting for b.jpg to appear. The edit
    // must survive that haste.
    await pressKeys(page, 'ArrowRight', 'ArrowLeft');
    await expect.poll(() => stored('a.jpg')).toMatchObject({ exposure: 1 });
    await editorReady(page, 'a.jpg');
    await expectShown(page, BRIGHT);

    // A different value from the first one, so that a stale copy of the earlier edit would show up
    // as 1 when the picture is opened again.
    await setExposure(page, -1);
    await closeEditor(page);
    await openEditor(page, 'b.jpg');
    await pressKeys(page, 'ArrowLeft');
    await editorReady(page, 'a.jpg');
    expect(await exposureOf(page).inputValue()).toBe('-1');
    // b.jpg has been the open picture twice by now, but nothing in it was changed. Opening alone
    // must leave no record.
    expect(await stored('b.jpg')).toBeNull();
    await closeEditor(page);
  });

  it('brings an edit back after Reset All', async () => {
    await openEditor(page, 'c.jpg');
    await setExposure(page, 1);
    // Closing and opening again makes the exposure a loaded value, no longer a step of this
    // session. The reset that follows is then the step to be undone.
    await closeEditor(page);
    await openEditor(page, 'c.jpg');
    await editor(page).getByText('Reset All').click();
    // A reset edit is removed from the store, not kept as a set of neutral values. The undo below
    // must therefore create the record anew when the editor closes.
    await expect.poll(() => stored('c.jpg')).toBeNull();
    await pressKeys(page, 'ControlOrMeta+z');
    await expectShown(page, BRIGHT);
    await pressKeys(page, 'ControlOrMeta+Shift+z');
    await expectShown(page, GREY);
    await pressKeys(page, 'ControlOrMeta+z');
    await closeEditor(page);
    await expect.poll(() => stored('c.jpg')).toMatchObject({ exposure: 1 });
  });

  it('develops a RAW file, draws again after a lost context, and makes its edited preview', async () => {
    await openEditor(page, 'f.dng');
    // The level of the untouched RAW file serves as the baseline, as its development need not give
    // exactly 128.
    const developed = await shownRed(page);
    // The extension object is kept in a global, since a later call has to restore the context
    // through it. Asking the canvas for webgl2 again returns the context that the editor already
    // uses.
    await page.evaluate(`globalThis.context = document.querySelector('[data-edited-picture] canvas')
      .getContext('webgl2').getExtension('WEBGL_lose_context'); context.loseContext()`);
    await page.getByText('The graphics processor was reset').waitFor();
    // The exposure changes while nothing can be drawn, so the picture after the restore must come
    // from the current edit and not from an earlier drawing.
    await setExposure(page, 1);
    await page.evaluate('context.restoreContext()');
    // One stop takes grey 128 to 176, which is 48 more. Asking for 30 leaves room for another
    // starting level.
    await expect.poll(() => shownRed(page)).toBeGreaterThan(developed + 30);
    await closeEditor(page);
    const preview = `vexaAPI.exportGetEditedPreview(${JSON.stringify(photos.file('f.dng'))})`;
    await expect.poll(() => page.evaluate(preview)).toMatchObject({ ok: true });
  });

  it('opens a NEF with the maker’s SDK where that is installed', async () => {
    await openEditor(page, 'g.nef');
    await setExposure(page, 1);
    await closeEditor(page);
    // The engine is recorded although the user has not chosen it: enginePinned stays null.
    await expect.poll(() => stored('g.nef')).toMatchObject({ engine: 'nikon-sdk', enginePinned: null });
  });

  it('edits a panorama that is wider than any texture', async () => {
    await openEditor(page, 'k.jpg');
    await setExposure(page, 1);
    await expectShown(page, BRIGHT);
    await closeEditor(page);
  });

  /** Shows the page another value in place of a property, until the answer is disposed. */
  async function pretending(owner: string, name: string, value: string) {
    // The original descriptor is kept in the single global "real", so two of these must not
    // overlap: the second would overwrite what the first needs to restore. Redefining with a value
    // alone leaves the property configurable, which makes the restore possible.
    await page.evaluate(`globalThis.real = Object.getOwnPropertyDescriptor(${owner}, '${name}');
      void Object.defineProperty(${owner}, '${name}', { value: ${value} })`);
    // The restore reads a global of the page, so the page must not be reloaded before it runs.
    const restore = `void Object.defineProperty(${owner}, '${name}', real)`;
    return { [Symbol.asyncDispose]: () => page.evaluate<void>(restore) };
  }
  // The value is inserted as source text, hence the quotes within quotes.
  const onMac = () => pretending('Navigator.prototype', 'platform', `'MacIntel'`);

  it('develops with Apple RAW on a Mac', async () => {
    await using _mac = await onMac();
    // The choice of engine travels with the crop state, the third argument, while the parameters
    // stay empty. It is stored before the editor opens, so that the first development already uses
    // it.
    const choice = JSON.stringify({ engine: 'apple-raw', enginePinned: true });
    await page.evaluate(`vexaAPI.editParamsSet(${JSON.stringify(photos.file('h.arw'))}, '{}', '${choice}')`);
    await openEditor(page, 'h.arw');
    await editor(page).getByText('96 × 64').first().waitFor({ state: 'attached' });
    await setExposure(page, 1);
    await closeEditor(page);
    await expect.poll(() => stored('h.arw')).toMatchObject({ exposure: 1, engine: 'apple-raw' });
  });

  it.runIf(existsSync(HEIF))('develops a HEIF file in 16 bits on a Mac', async () => {
    await using _mac = await onMac();
    // Listening starts before the editor opens, because the message could otherwise pass unheard.
    const developed = page.waitForEvent('console', (line) =>
      line.text().includes('HEIF native raw16 loaded'),
    );
    await Promise.all([developed, openEditor(page, 'j.heic')]);
    await setExposure(page, 1);
    await closeEditor(page);
    await expect.poll(() => stored('j.heic')).toMatchObject({ exposure: 1, engine: 'heif-native' });
  });

  it.runIf(existsSync(HEIF))('switches to HDR, and resets the edit, only if the user agrees', async () => {
    await using _mac = await onMac();
    // On an HDR display, the editor would begin with the other mode.
    await page.evaluate(`localStorage.setItem('kivoma-editmode-preview-mode', 'sdr')`);
    await openEditor(page, 'j.heic');
    await setExposure(page, 1);
    const question = page.getByRole('dialog', { name: 'Switch preview mode to HDR' });
    // The button is named after the mode in use, so this is the click that asks for HDR.
    await button(page, 'SDR Preview').click();
    // A click near the corner of the dialog, away from its buttons, has to count as a no. The
    // exposure must still be 1 afterwards.
    await question.click({ position: { x: 5, y: 5 } });
    await question.waitFor({ state: 'detached' });
    expect(await exposureOf(page).inputValue()).toBe('1');

    await button(page, 'SDR Preview').click();
    await button(page, 'OK').click();
    await button(page, 'HDR Preview').waitFor();
    await expect.poll(() => stored('j.heic')).toBeNull();
    await closeEditor(page);
  });

  it('edits the embedded JPEG without WebGL 2, and says so', async () => {
    // Only webgl2 is refused. Other kinds go to the original function, found in the saved
    // descriptor, and it needs the canvas as "this", which an arrow function would not pass on.
    const getContext = `function (kind, ...more) { return kind === 'webgl2' ? null : real.value.call(this, kind, ...more); }`;
    await using _weak = await pretending('HTMLCanvasElement.prototype', 'getContext', getContext);
    await openEditor(page, 'i.dng');
    await page.getByText('cannot show RAW development').waitFor();
    await setExposure(page, 1);
    await expectShown(page, BRIGHT);
    await closeEditor(page);
  });

  // The last one, since no picture arrives from here on.
  it('pastes a square crop onto a portrait whose picture is still awaited', async () => {
    // The old handler has to go first, since Electron refuses a second one for a channel. The new
    // promise never settles, so the page waits without getting an error. The channel is passed in
    // because the function runs in the main process and can't see the test's variables.
    await running.app.evaluate(({ ipcMain }, channel) => {
      ipcMain.removeHandler(channel);
      ipcMain.handle(channel, () => new Promise(() => {}));
    }, contract.preparePreview.channel);
    // Drops the pictures that the page has already loaded, which would otherwise still be at hand.
    await page.reload();
    // On a 600 × 400 photo this is a square of 400, centred. Carried over to the standing b.jpg,
    // 400 × 600, it must become the full width and two thirds of the height, beginning at one
    // sixth.
    const cropJson = JSON.stringify({ cropPreset: '1:1', cropRect: { x: 1 / 6, y: 0, w: 2 / 3, h: 1 } });
    const clip = { params: { cropSize: 100 }, cropJson, keys: ['cropSize'], cropMode: 'merge' };
    await page.evaluate(`__kivoFileStore.getState().setEditClipboard(${JSON.stringify(clip)})`);
    await card(page, 'b.jpg').click();
    await pressKeys(page, 'ControlOrMeta+e');
    // Waits for the editor alone. Waiting for it to be ready would never end, as no picture comes.
    await editor(page).waitFor();
    await pressKeys(page, 'ControlOrMeta+v');
    await closeEditor(page);
    await expect
      .poll(() => stored('b.jpg'))
      .toMatchObject({ cropRect: { x: 0, y: expect.closeTo(1 / 6), w: 1, h: expect.closeTo(2 / 3) } });
  });
});

it('saves the open edit before the computer sleeps and at quit, and leaves it alone when it can’t be read', async () => {
  using photos = photoFolder();
  // Both launches use this folder for their user data, so the second one finds what the first has
  // stored.
  using userData = photoFolder();
  for (const name of ['a.jpg', 'b.jpg']) await writePhoto(photos.file(name), { background: 'grey' });
  {
    // The inner block ends the first application before the second starts on the same user data.
    await using first = await launchWithFolder(photos.path, { userData: userData.path });
    await openEditor(first.page, 'a.jpg');
    await setExposure(first.page, 2);
    // Raises the event that Electron sends before sleep. The editor stays open meanwhile, so the
    // stored 2 can't come from closing it.
    await first.app.evaluate(({ powerMonitor }) => void powerMonitor.emit('suspend'));
    await expect.poll(() => storedEdit(first.page, photos.file('a.jpg'))).toMatchObject({ exposure: 2 });
    // Another value than the 2 already stored, followed at once by quitting. Finding 1 in the next
    // run shows that quitting saved it.
    await setExposure(first.page, 1);
    await first.quit();
  }

  await using second = await launchApplication({ userData: userData.path });
  const { app, page } = second;
  expect(await storedEdit(page, photos.file('a.jpg'))).toMatchObject({ exposure: 1 });
  // Without a handler, each request to read a saved edit fails from here on.
  await app.evaluate(({ ipcMain }) => ipcMain.removeHandler('edit-params:get'));
  await openEditor(page, 'a.jpg');
  await page.getByText('The saved edit could not be read').waitFor();
  await pressKeys(page, 'ArrowRight');
  await editorReady(page, 'b.jpg');
  // Leaving a.jpg is the moment at which an open edit would be stored. The list must still hold
  // that path alone, with nothing added for b.jpg.
  expect(await page.evaluate('vexaAPI.editParamsListPaths()')).toEqual([photos.file('a.jpg')]);
});

it('keeps an open edit when its card comes back under another name, and shares it between windows', async () => {
  using volumes = photoFolder();
  mkdirSync(volumes.file('Card'));
  // This mark moves along with the folder, and so still identifies the card when its path has
  // changed.
  writeFileSync(volumes.file('Card/.volume-uuid'), 'C0FFEE-17');
  await writePhoto(volumes.file('Card/a.jpg'), { background: 'grey' });
  await using running = await launchWithFolder(volumes.file('Card'), {
    env: { KIVOMA_VOLUMES: volumes.path },
  });
  const { app, page } = running;
  const moved = volumes.file('Card 1/a.jpg');

  await openEditor(page, 'a.jpg');
  await setExposure(page, 1);
  renameSync(volumes.file('Card'), volumes.file('Card 1'));
  // The edit must be listed under the new path only, without an entry left at the old one.
  await expect.poll(() => page.evaluate('vexaAPI.editParamsListPaths()')).toEqual([moved]);
  await expectShown(page, BRIGHT);
  await closeEditor(page);

  await setStore(page, { multiWindowEnabled: true });
  const [preview] = await Promise.all([app.waitForEvent('window'), card(page, 'a.jpg').dblclick()]);
  await preview.locator('[data-picture]').first().waitFor();
  await preview.evaluate(`dispatchEvent(new Event('kivoma-open-edit'))`);
  await editorReady(preview, 'a.jpg');
  // Replaces the edit from the first window with one that has a tint and no exposure. The second
  // window has it open and must follow, so its exposure falls from 1 to 0.
  await page.evaluate(`vexaAPI.editParamsSet(${JSON.stringify(moved)}, '{"tint":9}', null)`);
  await expect.poll(() => exposureOf(preview).inputValue()).toBe('0');
  await setExposure(preview, -1);
  await preview.evaluate(`dispatchEvent(new Event('blur'))`);
  // The blur has made the second window save. Its exposure must join the tint from the first
  // window and not wipe it out.
  await expect.poll(() => storedEdit(page, moved)).toMatchObject({ exposure: -1, tint: 9 });
});
