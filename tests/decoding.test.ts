import { writeFileSync } from 'node:fs';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { syntheticDng } from '../common/testing/syntheticDng.ts';
import { installStandIns } from '../main/decoders/testing/standIns.ts';
import { launchApplication } from './support/launchApplication.ts';
import { pixelTransferScript } from './support/pixelsInPage.ts';
import { launchWithFolder, photoFolder, shownPicture } from './support/viewer.ts';

it('brings a developed RAW file and its preview upright into the window, and takes pixels back', async () => {
  using folder = photoFolder();
  const file = folder.file('portrait.dng');
  const preview = await sharp({ create: { width: 300, height: 200, channels: 3, background: 'grey' } })
    .jpeg()
    .toBuffer();
  // Large enough for strips on two threads, and for several pieces on the way.
  writeFileSync(file, syntheticDng({ width: 2550, height: 1700, orientation: 6, preview }));
  installStandIns(folder.path, ['nikon-sdk-helper']);

  await using application = await launchApplication({ env: { KIVOMA_PROGRAMS: folder.path } });
  await application.page.evaluate(await pixelTransferScript());
  const seen = await application.page.evaluate(`(async (file) => {
    const asked = vexaAPI.editmodeRaw16Generic(file, { cancellable: true });
    const { width, height, pixelData } = await pixelTransfer.withPixels(asked);
    const samples = new Uint16Array(pixelData.buffer);
    const colourAt = (x, y) => [0, 1, 2].map((colour) => samples[3 * (y * width + x) + colour] >> 8);
    const preview = Object.assign(new Image(), { src: await vexaAPI.editmodeRawEmbeddedPreview(file) });
    await preview.decode();
    return {
      size: [width, height],
      topRight: colourAt(width - 10, 10),
      bottomLeft: colourAt(10, height - 10),
      previewSize: [preview.naturalWidth, preview.naturalHeight],
      secondFetch: (await pixelTransfer.withPixels(asked)).ok,
      sentBack: (await pixelTransfer.sendPixels(samples.subarray(0, 5_000_000))).byteLength,
      engines: await vexaAPI.editmodeInstalledEngines(),
      scaleFactor: (await vexaAPI.editmodeGetDisplayMetrics()).scaleFactor,
    };
  })(${JSON.stringify(file)})`);

  expect(seen).toEqual({
    size: [1700, 2550],
    topRight: [194, 40, 40],
    bottomLeft: [121, 121, 121],
    previewSize: [200, 300],
    secondFetch: false,
    sentBack: 10_000_000,
    engines: { nikonSdk: true, appleRaw: false },
    scaleFactor: expect.any(Number),
  });
});

it('keeps a ticket for the window that asked', async () => {
  using folder = photoFolder();
  const file = folder.file('a.dng');
  writeFileSync(file, syntheticDng({ width: 96, height: 64 }));
  await using running = await launchWithFolder(folder.path);
  const { app, page } = running;
  const opened = app.waitForEvent('window');
  await page.evaluate(`vexaAPI.openPreviewWindow(${JSON.stringify(file)}, 'preview')`);
  const other = await opened;
  await shownPicture(other, 'a.dng').waitFor();

  const answer = await page.evaluate(`vexaAPI.editmodeRaw16Generic(${JSON.stringify(file)})`);
  const fetchPixels = `${await pixelTransferScript()}
    pixelTransfer.withPixels(${JSON.stringify(answer)}).then(({ ok }) => ok)`;
  expect([await other.evaluate(fetchPixels), await page.evaluate(fetchPixels)]).toEqual([false, true]);
});
