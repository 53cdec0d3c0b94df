import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import sharp from 'sharp';
import { afterAll, expect, it } from 'vitest';
import { launchApplication } from './support/launchApplication.ts';

const folder = mkdtempSync(path.join(tmpdir(), 'kivoma-drop-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

it('adds a dropped folder, and stays on its page when a file is dropped', async () => {
  const photos = path.join(folder, 'Kyoto');
  const photo = path.join(photos, '1.jpg');
  mkdirSync(photos);
  const picture = sharp({ create: { width: 60, height: 40, channels: 3, background: 'teal' } });
  await picture.toFile(photo);

  await using running = await launchApplication();
  const { page } = running;
  await page.locator('main').waitFor();
  const browser = await page.context().newCDPSession(page);
  const drop = async (file: string) => {
    const data = { items: [], files: [file], dragOperationsMask: 1 };
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
      await browser.send('Input.dispatchDragEvent', { type, x: 400, y: 300, data });
  };

  const address = page.url();
  await drop(photo);
  await drop(photos);
  await expect.poll(() => page.locator('main').innerText(), { timeout: 30_000 }).toContain('1.jpg');
  expect(page.url()).toBe(address);
});
