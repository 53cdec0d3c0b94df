// Editing on a phone, with the desktop's own editor in its hidden window.
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { pick } from 'es-toolkit';
import sharp from 'sharp';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { scaleMasterToneCurvePreset } from '../common/edit/toneCurvePresets.ts';
import { openEditor, pressKeys, storedEdit } from './support/editor.ts';
import { holdNextMessage } from './support/electronDialogs.ts';
import type { Launched } from './support/launchApplication.ts';
import { hasPhoneBrowser, launchPhones, type Phone, type Phones } from './support/phone.ts';
import { startRemoteServer } from './support/remoteServer.ts';
import { centreOf, colorAt, launchWithFolder, photoFolder, writePhoto } from './support/viewer.ts';

const PRECIOUS = ['A1.JPG', 'A2.JPG', 'A3.JPG', 'A4.JPG'];

describe.skipIf(!hasPhoneBrowser)('editing on a phone', () => {
  const [folder, exports] = [photoFolder(), photoFolder()];
  let running: Launched;
  let phones: Phones;
  let url: string;

  const ask = (operation: string, ...args: unknown[]) =>
    running.page.evaluate(`vexaAPI.${operation}(...${JSON.stringify(args)})`);
  const editOf = (name: string) => storedEdit(running.page, folder.file(name));
  const slider = ({ page }: Phone, name: string) => page.getByRole('slider', { name, exact: true });
  const brightnessOn = async ({ page }: Phone) =>
    (await colorAt(page, await centreOf(page.locator('.photo-area'))))[1] ?? 0;

  async function openPhoto(name: string): Promise<Phone> {
    const phone = await phones.open(url, (page) =>
      page.addInitScript("localStorage.kivoRemoteSortV2 = 'name-asc'"),
    );
    await phone.card(name).tap();
    await phone.picture(name).waitFor();
    return phone;
  }

  async function exportShown(phone: Phone, name: string) {
    await phone.button('Exp').tap();
    const read = () => {
      const file = readdirSync(exports.path).find((each) => each.startsWith(path.parse(name).name));
      return sharp(exports.file(file ?? name))
        .raw()
        .toBuffer({ resolveWithObject: true });
    };
    await expect.poll(read).toBeDefined();
    return read();
  }

  beforeAll(async () => {
    mkdirSync(folder.file('inbox'));
    const names = [...PRECIOUS, 'B.JPG', 'D.JPG', 'E.JPG', 'inbox/F.JPG'];
    await Promise.all(names.map((name) => writePhoto(folder.file(name))));
    await writePhoto(folder.file('C.JPG'), { orientation: 6 });
    [running, phones] = await Promise.all([launchWithFolder(folder.path), launchPhones()]);
    await running.page.getByText('Meta 9/9').waitFor();
    await ask('remoteWebExportSetSettings', { outputDir: exports.path });
    ({ url } = await startRemoteServer(running.page));
  });

  afterAll(async () => {
    await Promise.all([running?.quit(), phones?.[Symbol.asyncDispose]()]);
    for (const each of [folder, exports]) each[Symbol.dispose]();
  });

  it('follows the finger on two phones, and stores the edit when the photo is left', async () => {
    await using phone = await openPhoto('B.JPG');
    await using other = await openPhoto('B.JPG');
    const before = await brightnessOn(phone);
    await other.page.locator('.brand').dblclick();
    await phone.button('Edit').tap();
    await phone.drag(slider(phone, 'Light'), 20, 0);
    const exposure = await slider(phone, 'Light').inputValue();
    await expect.poll(() => brightnessOn(phone)).toBeGreaterThan(before + 20);
    await expect.poll(() => brightnessOn(other)).toBeGreaterThan(before + 20);
    await expect.poll(() => slider(other, 'Light').inputValue()).toBe(exposure);

    await phone.page.keyboard.press('z');
    await phone.page.locator('.photo-area').dispatchEvent('wheel', { deltaY: 120 });
    await expect.poll(() => slider(phone, 'Bright').inputValue()).toBe('-2');
    await phone.page.keyboard.press('z');
    await phone.drag(phone.page.locator('.photo-area'), 120, 0);

    await phone.button('Soft S').tap();
    await phone.drag(slider(phone, 'Tone amount'), -80, 0);
    const steps = () =>
      phone.sent.filter((message) => 'action' in message && message.action === 'tone-curve-history');
    await expect.poll(steps).toHaveLength(1);
    await phone.button('Back').tap();
    await expect
      .poll(() => editOf('B.JPG'))
      .toMatchObject({ exposure: Number(exposure), brightness: -2, toneCurveEnabled: true });
    expect((await editOf('B.JPG'))?.periphery).toBeGreaterThan(10);
    const onCard = async () => (await colorAt(phone.page, await centreOf(phone.card('B.JPG'))))[1];
    await expect.poll(onCard).toBeGreaterThan(before + 20);
  });

  it('works on a still beside the desktop, and loses no change of either', async () => {
    const { page } = running;
    const atDesk = (name: string) => page.getByRole('slider', { name, exact: true }).last();
    await openEditor(page, 'D.JPG');
    await atDesk('Contrast').press('ArrowRight');
    await using phone = await openPhoto('D.JPG');
    await phone.button('Edit').tap();
    await phone.drag(slider(phone, 'Light'), 20, 0);
    await atDesk('Tint').press('ArrowRight');
    await expect.poll(() => slider(phone, 'Tint').inputValue()).toBe('0.01');
    const exposure = Number(await slider(phone, 'Light').inputValue());
    expect(exposure).toBeGreaterThan(0.2);

    await phone.button('Soft S').tap();
    await phone.button('Back').tap();
    const edit = { contrast: 0.01, tint: 0.01, exposure, toneCurveEnabled: true };
    await expect.poll(() => editOf('D.JPG')).toMatchObject(edit);
    await expect.poll(() => atDesk('Exposure').inputValue()).toBe(String(exposure));
    await atDesk('Contrast').press('ArrowRight');
    await pressKeys(page, 'Escape', 'Escape');
    await expect.poll(() => editOf('D.JPG')).toMatchObject({ ...edit, contrast: 0.02 });
  });

  it('ends at the value that was set last when a phone and the desk move the same slider at once', async () => {
    await openEditor(running.page, 'D.JPG');
    await using phone = await openPhoto('D.JPG');
    await phone.button('Edit').tap();
    const onPhone = slider(phone, 'Light');
    const atDesk = running.page.getByRole('slider', { name: 'Exposure', exact: true }).last();
    for (const [first, last, pauseMs] of [
      [atDesk, onPhone, 0],
      // A change from the phone counts as later by the time that the network takes.
      [onPhone, atDesk, 100],
    ] as const) {
      await expect.poll(() => onPhone.inputValue()).toBe(await atDesk.inputValue());
      await first.press('ArrowRight');
      await running.page.waitForTimeout(pauseMs);
      await last.press('ArrowLeft');
      const value = await last.inputValue();
      await expect.poll(() => first.inputValue()).toBe(value);
      await expect.poll(() => editOf('D.JPG')).toMatchObject({ exposure: Number(value) });
      expect(await last.inputValue()).toBe(value);
    }
    await pressKeys(running.page, 'Escape', 'Escape');
  });

  it('crops on the phone what is turned at the desk meanwhile', async () => {
    await openEditor(running.page, 'E.JPG');
    await using phone = await openPhoto('E.JPG');
    await phone.button('Edit').tap();
    await phone.button('Crop').tap();
    await phone.drag(phone.page.locator('[data-grip="ne"]'), -120, 80);
    await running.page.getByRole('button', { name: 'CW', exact: true }).click();
    const frame = async () => (await phone.page.locator('.frame').boundingBox()) ?? { width: 0, height: 0 };
    await expect.poll(async () => (await frame()).height / (await frame()).width).toBeCloseTo(1.5, 1);
    await phone.drag(phone.page.locator('[data-grip="se"]'), -20, -30);
    await phone.button('Back').tap();
    // The lower left corner has become the upper left.
    const cropRect = { x: expect.closeTo(0, 1), y: expect.closeTo(0, 1) };
    await expect.poll(() => editOf('E.JPG')).toMatchObject({ baseRotationDelta90: 1, cropRect });
    await pressKeys(running.page, 'Escape', 'Escape');
  });

  it('goes on with a photo that is organized meanwhile, until that is put in the trash', async () => {
    await using phone = await openPhoto('F.JPG');
    await phone.button('Edit').tap();
    await phone.drag(slider(phone, 'Contrast'), 20, 0);
    const settings = { driveEnabled: true, driveDestFolder: folder.path, sourceFolder: folder.file('inbox') };
    await ask('organizeSaveSettings', settings);
    const { items } = Object(await ask('organizePreview', await ask('organizeGetSettings')));
    const moved = path.relative(folder.path, items[0].channels[0].destPath);
    expect(await ask('organizeApply', items)).toMatchObject({ appliedCount: 1 });
    const before = await brightnessOn(phone);
    await phone.drag(slider(phone, 'Light'), 20, 0);
    await expect.poll(() => brightnessOn(phone)).toBeGreaterThan(before + 20);
    const exposure = Number(await slider(phone, 'Light').inputValue());
    const contrast = Number(await slider(phone, 'Contrast').inputValue());
    await phone.button('Back').tap();
    await expect.poll(() => editOf(moved)).toMatchObject({ exposure, contrast });

    await phone.card('F.JPG').tap();
    await phone.button('Edit').tap();
    await phone.drag(slider(phone, 'Light'), 20, 0);
    await ask('trashMoveToTrash', [folder.file(moved)]);
    await phone.page.getByText('File not found').waitFor();
    await expect.poll(() => phone.card('F.JPG').count()).toBe(0);
    expect(await ask('editParamsListPaths')).not.toContain(folder.file(moved));
  });

  it('is told that the desk asks about an earlier export', async () => {
    await using phone = await openPhoto('B.JPG');
    writeFileSync(exports.file('B_edited.jpg'), 'older');
    const answerSkip = await holdNextMessage(running.app, 1);
    await phone.button('Exp').tap();
    const notice = phone.page.getByText('Waiting for an answer on PC: "B_edited.jpg" already exists.');
    await notice.waitFor();
    await answerSkip();
    await notice.waitFor({ state: 'hidden' });
  });

  it('exports the frame that was drawn on a turned photo', async () => {
    await using phone = await openPhoto('C.JPG');
    const { page, button } = phone;
    await button('Edit').tap();
    await button('Crop').tap();
    await button('Rotate Image').tap();
    await button('CW').tap();
    // The camera's turn has the photo stand, and this turn lays it down again, with its subject at the lower left.
    await phone.drag(page.locator('[data-grip="ne"]'), -175, 175 / 1.5);
    const drawn = await page.locator('.crop-overlay').boundingBox();
    expect(drawn?.width).toBeCloseTo(175, 0);

    const { data, info } = await exportShown(phone, 'C.JPG');
    expect([info.width, info.height]).toEqual([300, 200]);
    expect(data[(120 * info.width + 180) * info.channels]).toBeGreaterThan(240);

    await button('Dev').tap();
    await expect.poll(async () => (await page.locator('.frame').boundingBox())?.width).toBeCloseTo(382, 0);
    const { x = 0, y = 0, width = 0, height = 0 } = (await page.locator('.frame').boundingBox()) ?? {};
    await expect
      .poll(() => colorAt(page, { x: x + 0.6 * width, y: y + 0.6 * height }).then(([red]) => red))
      .toBeGreaterThan(240);

    await button('Reset').tap();
    await button('Back').tap();
    await expect.poll(() => editOf('C.JPG')).toBeNull();
  });

  it('keeps the stored edit of a still with tone, curve, brush repair and crop through a resting finger, quick paging, an export and a stop of the server', async () => {
    const spot = '<svg width="600" height="400"><circle cx="420" cy="80" r="30" fill="white"/></svg>';
    const maskPng = (await sharp(Buffer.from(spot)).png().toBuffer()).toString('base64');
    const params = { exposure: 1.25, shadows: 30, fixedKelvin: 5200, rotation: 2, cropSize: 80 };
    const cropState = {
      cropRect: { x: 0.1, y: 0.1, w: 0.8, h: 0.8 },
      toneCurveEnabled: true,
      toneCurvePoints: scaleMasterToneCurvePreset('fade', 60),
      brushRepair: { regions: [{ id: 'spot', maskPng, referenceRect: null, committed: true }] },
    };
    for (const name of PRECIOUS)
      await ask('editParamsSet', folder.file(name), JSON.stringify(params), JSON.stringify(cropState));
    const stored = await editOf('A1.JPG');

    await using phone = await openPhoto('A1.JPG');
    const { page, button, touch } = phone;
    const isOriginal = async () => Math.abs((await brightnessOn(phone)) - 0x60) < 6;
    async function restFinger(): Promise<void> {
      await touch('touchStart', await centreOf(page.locator('.photo-area')));
      await expect.poll(isOriginal).toBe(true);
    }
    await restFinger();
    await touch('touchEnd');
    await expect.poll(isOriginal).toBe(false);

    await button('Edit').tap();
    for (const tab of ['Dev', 'Crop']) {
      await button(tab).tap();
      for (const key of ['ArrowRight', 'ArrowLeft'])
        await Promise.all([1, 2, 3].map(() => page.keyboard.press(key)));
    }
    await page.locator('.crop-overlay').waitFor();
    await button('Crop').tap();
    const { data, info } = await exportShown(phone, 'A1.JPG');
    expect(info.width).toBeLessThan(500);
    expect(data.some((value, index) => index % info.channels === 0 && value > 240)).toBe(false);

    await restFinger();
    await ask('remoteWebStop');
    await touch('touchEnd');
    await expect.poll(phone.statusLine).toBe('Disconnected');
    for (const name of PRECIOUS) expect(await editOf(name)).toEqual(stored);
    await button('Crop').tap();

    // The page connects again by itself. A real change is stored even without a commit, and alters nothing else.
    await ask('remoteWebStart');
    await expect.poll(phone.statusLine).toBe('A1.JPG');
    await page.locator('.crop-overlay').waitFor();
    await button('Dev').tap();
    await phone.drag(slider(phone, 'Contrast'), 20, 0);
    await expect.poll(() => phone.sent.at(-1)).toMatchObject({ reason: 'release' });
    // What is still on its way through the network when the server stops can't be stored.
    const arrival = expect.objectContaining({ seq: phone.sent.at(-1)?.seq });
    await expect.poll(() => phone.received).toContainEqual(arrival);
    await ask('remoteWebStop');
    const changed = (await editOf('A1.JPG')) ?? {};
    expect(changed.contrast).toBeGreaterThan(10);
    expect(pick(changed, Object.keys(stored ?? {}))).toEqual(stored);
  });
});
