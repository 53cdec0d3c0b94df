import { mkdirSync } from 'node:fs';
import path from 'node:path';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { makeTemporaryFolder } from '../common/testing/temporaryFolder.ts';
import { compose } from './support/compose.ts';
import { type Launched, launchApplication } from './support/launchApplication.ts';
import { button, card } from './support/viewer.ts';

const folder = makeTemporaryFolder();
const userData = path.join(folder, 'data');
const photos = path.join(folder, 'photos');

const palette = (page: Page) => page.getByRole('region', { name: 'C.TAG Palette' });

/** The names of the shown photographs, each with its tags. */
const cards = (page: Page) => async () =>
  (await page.locator('article').allInnerTexts()).map((text) =>
    text.match(/\d\.jpg|SOL|GRP|B1W/g)?.join(' '),
  );

const openFromMenu = ({ app }: Launched) =>
  app.evaluate(({ Menu }) => {
    const items = Menu.getApplicationMenu()?.items.flatMap(({ submenu }) => submenu?.items ?? []);
    items?.find(({ label }) => label === 'Custom Tags...')?.click();
  });

it('tags photographs, finds them by their tags, and keeps all of it', async () => {
  mkdirSync(photos);
  const picture = sharp({ create: { width: 60, height: 40, channels: 3, background: 'teal' } });
  for (const name of ['1', '2', '3', '4', '5']) await picture.toFile(path.join(photos, `${name}.jpg`));
  const found = ['SOL GRP 1.jpg', 'GRP 3.jpg'];
  {
    await using running = await launchApplication({ userData });
    const { page } = running;
    await running.answerDialogs([photos]);
    await button(page, '+ Add Folder').click();
    await card(page, '5.jpg').waitFor();

    await openFromMenu(running);
    await button(page, 'Enable C.TAG').click();
    await button(page, 'Tag Settings').click();
    const settings = page.getByRole('dialog', { name: 'Custom Tags' });
    for (const code of ['sol', 'ｇｒｐ', 'b-1wx']) {
      await button(page, 'Add').last().click();
      await (code === 'ｇｒｐ' ? compose(page, code) : page.keyboard.type(code));
    }
    await settings.getByRole('button', { name: 'Save' }).click();
    await settings.getByRole('button', { name: 'Close' }).click();

    await card(page, '1.jpg').click();
    await button(page, 'SOL').click();
    await card(page, '3.jpg').click({ modifiers: ['ControlOrMeta'] });
    await card(page, '5.jpg').click({ modifiers: ['ControlOrMeta'] });
    await button(page, 'GRP').click();
    await card(page, '5.jpg').click();
    await button(page, 'Remove GRP').click();
    // A click in the palette leaves the focus in the grid, so shortcuts still work.
    await page.keyboard.press('ControlOrMeta+3');
    await expect.poll(cards(page)).toEqual(['SOL GRP 1.jpg', '2.jpg', 'GRP 3.jpg', '4.jpg', 'B1W 5.jpg']);

    await palette(page).getByRole('heading').hover();
    await page.mouse.down();
    await page.mouse.move(300, 400, { steps: 3 });
    await page.mouse.up();
    const bounds = await palette(page).boundingBox();
    await palette(page).getByRole('button', { name: 'Close' }).click();
    await button(page, 'Custom Tag Palette').click();
    expect(await palette(page).boundingBox()).toEqual(bounds);

    await button(page, 'Filters & Thumbnails').click();
    await button(page, 'C.TAG').click();
    const filter = page.getByRole('dialog', { name: 'C.TAG Filter' });
    await filter.getByRole('button', { name: 'GRP' }).click();
    await filter.getByRole('button', { name: 'Show 2 files' }).click();
    await expect.poll(cards(page)).toEqual(found);
  }
  await using again = await launchApplication({ userData });
  await expect.poll(cards(again.page)).toEqual(found);
});
