import { cpSync, mkdirSync, rmSync } from 'node:fs';
import path from 'node:path';
import { expect, it } from 'vitest';
import { makeTemporaryFolder } from '../common/testing/temporaryFolder.ts';
import { launchApplication } from './support/launchApplication.ts';
import { card, writePhoto } from './support/viewer.ts';

it('keeps stars when photos were copied to a new disk and the old one has gone', async () => {
  const folder = makeTemporaryFolder();
  const [old, copied] = [path.join(folder, 'Old disk'), path.join(folder, 'New disk')];
  mkdirSync(old, { recursive: true });
  for (const name of ['1.jpg', '2.jpg']) await writePhoto(path.join(old, name));
  await using running = await launchApplication();
  const { page } = running;
  const add = async (root: string) => {
    await running.answerDialogs([root]);
    await page.getByRole('button', { name: 'Add Folder' }).click();
    await page.getByRole('treeitem', { name: path.basename(root) }).click();
    await card(page, '1.jpg').waitFor();
  };
  await add(old);
  await card(page, '1.jpg').click();
  await page.keyboard.press('4');
  await expect.poll(() => card(page, '1.jpg').innerText()).toContain('★★★★');

  cpSync(old, copied, { recursive: true });
  await add(copied);
  expect(await card(page, '1.jpg').innerText()).not.toContain('★★★★');

  rmSync(old, { recursive: true });
  await page.getByRole('treeitem', { name: 'Old disk' }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await expect.poll(() => card(page, '1.jpg').innerText()).toContain('★★★★');
  expect(await card(page, '2.jpg').innerText()).not.toContain('★★★★');
});
