import { rmSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { makeLibrary } from '../bench/library.ts';
import { closeLibrary, openLibrary, writeUiStateSettings } from '../main/store/index.ts';
import { type Launched, launchApplication } from './support/launchApplication.ts';

/** Four days of 250 files each, taken alternately with two lenses. */
const userData = makeLibrary(1000);
openLibrary();
writeUiStateSettings({ filterBarExpanded: true, uiLanguage: 'en' });
closeLibrary();

let running: Launched;
beforeAll(async () => {
  running = await launchApplication({ userData });
});
afterAll(async () => {
  await running?.quit();
  rmSync(userData, { recursive: true, force: true });
});

const bar = () => running.page.getByRole('region', { name: 'Filters & Thumbnails' });
const button = (name: string) => bar().getByRole('button', { name, exact: true });
const card = (name: string) => running.page.locator('article', { hasText: name });
const selectedName = () => running.page.locator('[data-current="true"]').innerText();
const clearFilters = () => button('Clear').click();

async function sortBy(key: string): Promise<void> {
  await bar().getByRole('combobox').click();
  await running.page.getByRole('option', { name: key }).click();
}

/** Whether a photograph is there and not scrolled out of sight. */
const isInView = (name: string) => () =>
  card(name).evaluateAll(([found]) => {
    const { top = 0, bottom = 0 } = found?.closest('section')?.getBoundingClientRect() ?? {};
    const bounds = found?.getBoundingClientRect();
    return bounds !== undefined && bounds.top >= top && bounds.bottom <= bottom;
  });

it('finds the photographs of a lens on some days, and lets go of both at once', async () => {
  const { page } = running;
  const result = bar().getByRole('status');
  const isShown = (text: string) => expect.poll(() => result.allTextContents()).toEqual([text]);
  const countsOffered = async () =>
    (await page.getByRole('option').locator('> :last-child').allTextContents()).map(Number);

  await bar().getByRole('button', { name: 'Lens' }).click();
  await page.keyboard.type('24-120');
  expect(await countsOffered()).toEqual([500]);
  await page.keyboard.press('Space');
  await isShown('500 / 1000');
  await page.keyboard.press('Escape');

  await button('Date').click();
  await page.getByLabel('From').fill('2019-01-02');
  await isShown('375 / 1000');
  await page.getByLabel('To', { exact: true }).fill('2019-01-02');
  await isShown('125 / 1000');
  await page.keyboard.press('Escape');

  await bar().getByRole('button', { name: 'Camera' }).click();
  const cameras = await countsOffered();
  expect(cameras).toHaveLength(2);
  expect(cameras.reduce((sum, count) => sum + count)).toBe(125);
  await page.keyboard.press('Escape');

  await clearFilters();
  await expect.poll(() => result.count()).toBe(0);
});

it('shows another list from its top, or where the selected photograph stands', async () => {
  const { page } = running;
  await card('DSC_0000').hover();
  await page.mouse.wheel(0, 6000);
  await expect.poll(isInView('DSC_0000')).toBe(false);
  await page.getByPlaceholder('Filename').fill('DSC_05');
  await expect.poll(isInView('DSC_0500')).toBe(true);

  await card('DSC_0502').click();
  await clearFilters();
  await expect.poll(isInView('DSC_0502')).toBe(true);
  await expect.poll(isInView('DSC_0501')).toBe(true);

  await sortBy('Lens');
  await expect.poll(isInView('DSC_0504')).toBe(true);
  await expect.poll(isInView('DSC_0502')).toBe(true);
});

it('comes back to the selected photograph after a slip in the search, and gives it the keys', async () => {
  const { page } = running;
  await sortBy('Filename');
  await card('DSC_0502').click();
  const search = page.getByPlaceholder('Filename');
  await search.fill('DCS');
  await expect.poll(() => page.locator('[data-filepath]').count()).toBe(0);
  await search.fill('DSC');
  await expect.poll(isInView('DSC_0502')).toBe(true);
  await search.press('Enter');
  await page.keyboard.press('ArrowRight');
  await expect.poll(selectedName).toContain('DSC_0503');

  // A selection that a filter hid is not restored once the user has selected something else.
  await search.fill('DSC_07');
  await card('DSC_0702').click();
  await card('DSC_0702').click({ modifiers: ['Control'] });
  await search.fill('DSC');
  await expect.poll(() => card('DSC_0000').count()).toBe(1);
  expect(await page.locator('[data-selected="true"]').count()).toBe(0);

  await card('DSC_0003').click();
  await bar().getByRole('button', { name: 'Index Numbers' }).click();
  await page.keyboard.press('PageDown');
  await expect.poll(isInView('DSC_0003')).toBe(false);
  await clearFilters();
});

it('leaves the keys to the photographs once a control has been pressed, and to whoever comes to it by key', async () => {
  const { page } = running;
  await page.getByPlaceholder('Filename').fill('DSC_05');
  await card('DSC_0502').click();
  await clearFilters();
  await sortBy('Filename');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('3');
  await expect.poll(() => card('DSC_0503').innerText()).toContain('★★★');

  const slider = bar().getByRole('slider');
  await slider.click();
  const size = await slider.inputValue();
  await page.keyboard.press('ArrowRight');
  expect(await selectedName()).toContain('DSC_0504');
  expect(await slider.inputValue()).toBe(size);

  await slider.focus();
  await page.keyboard.press('ArrowRight');
  expect(await selectedName()).toContain('DSC_0504');
  expect(await slider.inputValue()).toBe(String(Number(size) + 1));
});

it.each<[what: string, press: (page: Page) => Promise<void>]>([
  ['a folder', (page) => page.getByRole('treeitem').first().click()],
  ['the heading', (page) => page.getByRole('main').getByRole('heading').click()],
  [
    'a value of a filter',
    async (page) => {
      await bar().getByRole('button', { name: 'Camera' }).click();
      await page.getByRole('option').first().click();
      await page.keyboard.press('Escape');
    },
  ],
])('scrolls the photographs by Page Down after a press on %s', async (_what, press) => {
  const { page } = running;
  const scroller = page.locator('[data-takes-keys]');
  await scroller.evaluate((element) => element.scrollTo(0, 0));
  await press(page);
  await expect.poll(() => scroller.evaluate((element) => element.matches(':focus'))).toBe(true);
  await page.keyboard.press('PageDown');
  await expect.poll(() => scroller.evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(0);
});

it('undoes typing in the name filter only while that has the focus', async () => {
  const { keyboard } = running.page;
  const name = bar().getByRole('textbox');
  await name.click();
  await keyboard.type('DSC_00');
  await keyboard.press('Enter');
  await keyboard.press('ControlOrMeta+Z');
  expect(await name.inputValue()).toBe('DSC_00');
  await name.click();
  await keyboard.press('ControlOrMeta+Z');
  expect(await name.inputValue()).not.toBe('DSC_00');
});
