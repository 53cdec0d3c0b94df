import { mkdirSync, renameSync } from 'node:fs';
import { expect, it } from 'vitest';
import { card, launchWithFolder, openViewer, photoFolder, writePhoto } from './support/viewer.ts';

it('shows the photos of a folder that has taken the name of another one meanwhile', async () => {
  using folder = photoFolder();
  const begin = async (background: string) => {
    mkdirSync(folder.file('Coast'));
    for (const name of ['1.jpg', '2.jpg']) await writePhoto(folder.file(`Coast/${name}`), { background });
  };
  await begin('teal');
  await using running = await launchWithFolder(folder.path);
  const { page } = running;
  const cards = async () =>
    (await page.locator('article').allInnerTexts()).map((text) => text.match(/★+|\d\.jpg/g)?.join(' '));
  await card(page, '1.jpg').click();
  await page.keyboard.press('4');
  await expect.poll(cards).toEqual(['★★★★ 1.jpg', '2.jpg']);
  await openViewer(page, '1.jpg');

  // The scan that follows each start would find the folder, too.
  await page.waitForTimeout(5_000);
  renameSync(folder.file('Coast'), folder.file('Holiday'));
  await begin('darkorange');
  // As when the user comes back from the program in which the folder was renamed.
  await page.evaluate("window.dispatchEvent(new Event('focus'))");
  await expect.poll(cards).toEqual(['1.jpg', '★★★★ 1.jpg', '2.jpg', '2.jpg']);
});
