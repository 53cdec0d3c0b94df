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
