import { mkdirSync, renameSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { makeTemporaryFolder } from '../common/testing/temporaryFolder.ts';
import { launchApplication } from './support/launchApplication.ts';

const folder = makeTemporaryFolder();

it('offers to try again when the library cannot be read, and is no empty one meanwhile', async () => {
  const photos = path.join(folder, 'Kyoto');
  mkdirSync(photos);
  const picture = sharp({ create: { width: 60, height: 40, channels: 3, background: 'teal' } });
  await picture.toFile(path.join(photos, '1.jpg'));
  const userData = path.join(folder, 'data');
  await using running = await launchApplication({ userData });
  const { page } = running;
  await running.answerDialogs([photos]);
  await page.getByRole('button', { name: 'Add Folder' }).first().click();
  await page.locator('article', { hasText: '1.jpg' }).waitFor();

  const library = path.join(userData, 'cache/cache.db');
  renameSync(library, `${library}.away`);
  await page.reload();
  await page.getByText('The library could not be loaded').waitFor();
  expect(await page.getByRole('button').allInnerTexts()).toEqual(['Reload']);

  renameSync(`${library}.away`, library);
  await page.getByRole('button', { name: 'Reload' }).click();
  await page.locator('article', { hasText: '1.jpg' }).waitFor();
});
