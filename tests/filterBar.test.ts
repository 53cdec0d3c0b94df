import { rmSync } from 'node:fs';
import { afterAll, expect, it } from 'vitest';
import { makeLibrary } from '../bench/library.ts';
import { closeCache, initCache, writeUiStateSettings } from '../main/store/index.ts';
import { launchApplication } from './support/launchApplication.ts';

/** Four days of 250 files. Two lenses took turns. */
const userData = makeLibrary(1000);
initCache();
writeUiStateSettings({ filterBarExpanded: true, uiLanguage: 'en' });
closeCache();
afterAll(() => rmSync(userData, { recursive: true, force: true }));

it('finds the photographs of a lens on some days, and lets go of both at once', async () => {
  await using running = await launchApplication({ userData });
  const { page } = running;
  const bar = page.getByRole('region', { name: 'Filters & Thumbnails' });
  const result = bar.getByRole('status');
  const isShown = (text: string) =>
    expect.poll(() => result.allTextContents(), { timeout: 10_000 }).toEqual([text]);
  const countsOffered = async () =>
    (await page.getByRole('option').locator('> :last-child').allTextContents()).map(Number);

  await bar.getByRole('button', { name: 'Lens' }).click();
  await page.keyboard.type('24-120');
  expect(await countsOffered()).toEqual([500]);
  await page.keyboard.press('Space');
  await isShown('500 / 1000');
  await page.keyboard.press('Escape');

  await bar.getByRole('button', { name: 'Date' }).click();
  await page.getByLabel('From').fill('2019-01-02');
  await isShown('375 / 1000');
  await page.getByLabel('To').fill('2019-01-02');
  await isShown('125 / 1000');
  await page.keyboard.press('Escape');

  await bar.getByRole('button', { name: 'Camera' }).click();
  const cameras = await countsOffered();
  expect(cameras).toHaveLength(2);
  expect(cameras.reduce((sum, count) => sum + count)).toBe(125);
  await page.keyboard.press('Escape');

  await bar.getByRole('button', { name: 'Clear', exact: true }).click();
  await expect.poll(() => result.count()).toBe(0);
});
