import { mkdirSync, renameSync } from 'node:fs';
import path from 'node:path';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { makeTemporaryFolder } from '../common/testing/temporaryFolder.ts';
import { launchApplication } from './support/launchApplication.ts';

const folder = makeTemporaryFolder();
const userData = path.join(folder, 'data');

async function photograph(...relativePaths: string[]): Promise<void> {
  const picture = sharp({ create: { width: 60, height: 40, channels: 3, background: 'teal' } });
  for (const relativePath of relativePaths) {
    mkdirSync(path.dirname(path.join(folder, relativePath)), { recursive: true });
    await picture.clone().jpeg().toFile(path.join(folder, relativePath));
  }
}

const row = (page: Page, name: string) => page.getByRole('treeitem', { name });

/** The text of every row, without its path and its thumbnail progress. */
const rows = (page: Page) => async () =>
  (await page.getByRole('treeitem').allInnerTexts()).map((text) =>
    text
      .split('\n')
      .filter((line) => line && !line.includes(path.basename(folder)) && !/Cached|Pending/.test(line))
      .join(' | '),
  );

it('keeps the folders as the user has put them', async () => {
  await photograph('Kyoto/1.jpg', 'Kyoto/Day 2/2.jpg', 'Kyoto/Day 2/3.jpg', 'Card/4.jpg', 'Archive/5.jpg');
  const kept = ['ALL | 4 files', 'Best of all | Archive | 1 files', 'Kyoto | 3 files', 'Day 2 | 2'];
  {
    await using running = await launchApplication({ userData });
    const { page } = running;
    await running.answerDialogs(
      ['Kyoto', 'Card', 'Kyoto/Day 2', 'Archive'].map((name) => path.join(folder, name)),
    );
    await page.getByRole('button', { name: 'Add Folder' }).click();
    const notice = page.getByRole('dialog', { name: 'already covered' });
    expect(await notice.innerText()).toContain(`Day 2\n  parent: ${path.join(folder, 'Kyoto')}`);
    await page.keyboard.press('Enter');
    await expect
      .poll(rows(page))
      .toEqual(['ALL | 5 files', 'Kyoto | 3 files', 'Card | 1 files', 'Archive | 1 files']);

    await row(page, 'Archive').dragTo(row(page, 'Kyoto'));
    await page.getByRole('button', { name: 'STILL' }).focus();
    for (const key of ['Tab', 'k', 'ArrowRight']) await page.keyboard.press(key);

    await row(page, 'Archive').click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Change Label' }).click();
    await page.keyboard.type(' Best of all ');
    await page.keyboard.press('Enter');

    await row(page, 'Card').click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Delete' }).click();
    await page
      .getByRole('dialog', { name: 'Remove "Card"? (1 files)' })
      .getByRole('button', { name: 'Delete' })
      .click();
    await expect.poll(rows(page)).toEqual(kept);
  }
  await using again = await launchApplication({ userData });
  await expect.poll(rows(again.page)).toEqual(kept);

  renameSync(path.join(folder, 'Archive'), path.join(folder, 'Prints'));
  await again.answerDialogs([path.join(folder, 'Prints')]);
  await again.page.getByRole('button', { name: 'Add Folder' }).click();
  await expect.poll(rows(again.page)).toEqual(kept.map((line) => line.replace('Archive', 'Prints')));
});

it('asks for a folder where the last one was chosen', async () => {
  await photograph('Kyoto/1.jpg');
  await using running = await launchApplication();
  await running.answerDialogs([path.join(folder, 'Kyoto')], null);
  const add = running.page.getByRole('button', { name: 'Add Folder' });
  await add.click();
  await running.page.locator('article').first().waitFor();
  await add.click();
  const places = async () => (await running.shownDialogs()).map(({ options }) => options.defaultPath);
  await expect.poll(places).toEqual([undefined, folder]);
});
