import { cpSync, existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { sampleMedia } from '../common/testing/sampleMedia.ts';
import { makeTemporaryFolder } from '../common/testing/temporaryFolder.ts';
import { launchApplication } from './support/launchApplication.ts';
import { card } from './support/viewer.ts';

const samples = sampleMedia('jpeg');
const folder = makeTemporaryFolder();
const volumes = path.join(folder, 'volumes');
const userData = path.join(folder, 'data');

const details = (page: Page) => page.locator('aside');
const folders = (page: Page) => page.locator('nav');

it.skipIf(!existsSync(samples))(
  'shows what a card holds, and keeps it when the card comes back under another name (skipped without ../shared/media)',
  async () => {
    mkdirSync(path.join(volumes, 'Card'), { recursive: true });
    writeFileSync(path.join(volumes, 'Card', '.volume-uuid'), 'C0FFEE-01');
    cpSync(samples, path.join(volumes, 'Card', 'DCIM'), { recursive: true });
    const start = () => launchApplication({ userData, env: { KIVOMA_VOLUMES: volumes } });
    {
      await using running = await start();
      const { page } = running;
      await running.answerDialogs([path.join(volumes, 'Card', 'DCIM')]);
      await page.getByRole('button', { name: 'Add Folder' }).click();
      await card(page, 'nikon-d90.jpg').locator('img').waitFor();
      await card(page, 'nikon-d90.jpg').click();
      await expect.poll(() => details(page).innerText()).toMatch(/24mm f\/2\.8 ?D/);
      await page.keyboard.press('4');
      await expect.poll(() => card(page, 'nikon-d90.jpg').innerText()).toContain('★★★★');

      renameSync(path.join(volumes, 'Card'), path.join(volumes, 'Card 1'));
      await expect.poll(() => folders(page).innerText()).toContain('Card 1');
      await expect.poll(() => card(page, 'nikon-d90.jpg').innerText()).toContain('★★★★');
    }

    renameSync(path.join(volumes, 'Card 1'), path.join(volumes, 'Card'));
    await using running = await start();
    await expect.poll(() => card(running.page, 'nikon-d90.jpg').innerText()).toContain('★★★★');
    await expect.poll(() => folders(running.page).innerText()).not.toContain('Card 1');
  },
);
