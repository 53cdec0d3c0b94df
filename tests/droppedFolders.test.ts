import { copyFileSync, mkdirSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { makeTemporaryFolder } from '../common/testing/temporaryFolder.ts';
import { launchApplication } from './support/launchApplication.ts';

const folder = makeTemporaryFolder();

it('adds a dropped folder unless it is scanning, and nothing for a file or the library of another program', async () => {
  const photos = path.join(folder, 'Kyoto');
  const photo = path.join(photos, '1.jpg');
  const library = path.join(folder, 'Photos Library.photoslibrary');
  for (const made of [photos, library]) mkdirSync(made);
  const picture = sharp({ create: { width: 60, height: 40, channels: 3, background: 'teal' } });
  await picture.toFile(photo);
  copyFileSync(photo, path.join(library, '2.jpg'));

  await using running = await launchApplication();
  const { page } = running;
  // Wait for the splash screen to go: a drag is cancelled when the element under it is removed.
  await page.getByRole('button', { name: 'Add Folder' }).hover();
  const browser = await page.context().newCDPSession(page);
  const send = (type: 'dragEnter' | 'dragOver' | 'drop', file: string) => {
    const data = { items: [], files: [file], dragOperationsMask: 1 };
    return browser.send('Input.dispatchDragEvent', { type, x: 400, y: 300, data });
  };
  const hint = page.locator('[data-can-drop]');
  const drag = async (file: string) => {
    await send('dragEnter', file);
    await send('dragOver', file);
    return hint.innerText();
  };

  const address = page.url();
  for (const file of [photo, library, photos]) {
    expect(await drag(file)).toBe('+ Add Folder');
    await send('drop', file);
    await expect.poll(() => hint.count()).toBe(0);
  }
  await page.locator('article', { hasText: '1.jpg' }).waitFor();
  expect(page.url()).toBe(address);
  expect(await page.evaluate('__kivoFileStore.getState().currentFolders')).toEqual([photos]);

  // Without its listener the scan never completes, so the window stays in its scanning state.
  await running.app.evaluate(({ ipcMain }) => void ipcMain.removeAllListeners('scan-folders-delta'));
  await page.evaluate('addEventListener("dragover", (event) => { effect = event.dataTransfer.dropEffect })');
  await page.keyboard.press('ControlOrMeta+r');
  await page.getByText('Scanning...').waitFor();
  expect(await drag(folder)).toBe('Scanning...');
  expect(await page.evaluate('effect'), 'nothing is taken').toBe('none');
});
