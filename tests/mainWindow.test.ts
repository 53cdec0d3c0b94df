import { mkdirSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { makeTemporaryFolder } from '../common/testing/temporaryFolder.ts';
import { launchApplication } from './support/launchApplication.ts';

const folder = makeTemporaryFolder();
const userData = path.join(folder, 'data');

it('looks as it was left, and helps an empty library to its first folder', async () => {
  const photos = path.join(folder, 'Kyoto');
  mkdirSync(photos);
  const picture = sharp({ create: { width: 60, height: 40, channels: 3, background: 'teal' } });
  await picture.toFile(path.join(photos, '1.jpg'));
  {
    await using running = await launchApplication({ userData });
    await running.page.getByRole('button', { name: 'Folder Panel', pressed: true }).click();
  }

  await using running = await launchApplication({ userData });
  const { page } = running;
  await running.answerDialogs([photos]);
  await page.getByRole('button', { name: 'Folder Panel', pressed: false }).click();
  await page.locator('article', { hasText: '1.jpg' }).waitFor();

  await page.getByRole('button', { name: 'Folder Panel', pressed: true }).click();
  await page.getByRole('button', { name: 'Folder Panel', pressed: false }).click();
  expect(await running.shownDialogs()).toHaveLength(1);
});

it('gives the room of a narrow window to the pictures', async () => {
  await using running = await launchApplication();
  const { page } = running;
  const shown = async (width: number) => {
    await page.setViewportSize({ width, height: 700 });
    return [await page.locator('nav').count(), await page.locator('aside').count()];
  };
  await page.locator('main').waitFor();
  expect(await shown(1100)).toEqual([1, 1]);
  await expect.poll(() => shown(1099)).toEqual([1, 0]);
  await expect.poll(() => shown(900)).toEqual([1, 0]);
  await expect.poll(() => shown(899)).toEqual([0, 0]);
  expect(await page.getByRole('button', { name: 'Add Folder' }).count(), 'out of the hidden panel').toBe(1);
});

it('stays on its page, and registers nothing, when files or folders are dropped', async () => {
  await using running = await launchApplication();
  const { page } = running;
  // Wait for the splash screen to go: a drag is cancelled when the element under it is removed.
  await page.getByRole('button', { name: 'Add Folder' }).hover();
  const browser = await page.context().newCDPSession(page);
  const address = page.url();
  for (const file of [path.join(folder, 'Kyoto', '1.jpg'), path.join(folder, 'Kyoto')])
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      const data = { items: [], files: [file], dragOperationsMask: 1 };
      await browser.send('Input.dispatchDragEvent', { type, x: 400, y: 300, data });
    }
  await page.waitForTimeout(500);
  expect(page.url()).toBe(address);
  expect(await page.evaluate('__kivoFileStore.getState().currentFolders')).toEqual([]);
});
