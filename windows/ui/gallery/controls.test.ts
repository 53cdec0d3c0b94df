import path from 'node:path';
import react from '@vitejs/plugin-react';
import { type Browser, chromium, type Page } from 'playwright-core';
import { build, type InlineConfig, type PreviewServer, preview } from 'vite';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { makeTemporaryFolder } from '../../../common/testing/temporaryFolder.ts';

// What only a browser can show: where the focus goes, and what Escape closes.

vi.setConfig({ testTimeout: 30_000, hookTimeout: 60_000 });

const windows = path.join(import.meta.dirname, '../..');
const outDir = makeTemporaryFolder();
let server: PreviewServer;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  const pages: InlineConfig = {
    configFile: false,
    logLevel: 'error',
    root: windows,
    plugins: [react()],
    build: { outDir, target: 'chrome150', rolldownOptions: { input: path.join(windows, 'controls.html') } },
    preview: { port: 0 },
  };
  await build(pages);
  server = await preview(pages);
  browser = await chromium.launch({ executablePath: process.env.KIVOMA_CHROMIUM ?? '/usr/bin/chromium' });
  page = await browser.newPage();
});

afterAll(async () => {
  await browser?.close();
  await server?.close();
});

beforeEach(async () => {
  await page.goto(`${server.resolvedUrls?.local[0]}controls.html`);
});

const button = (name: string) => page.getByRole('button', { name, exact: true }).first();
const hasFocus = (locator: ReturnType<typeof button>) =>
  expect.poll(() => locator.evaluate((element) => element === document.activeElement));

it('keeps the focus in a dialog and gives it back', async () => {
  await button('Dialog').click();
  const dialog = page.locator('[data-kivo-modal-blocking="true"]');
  await hasFocus(dialog.getByRole('textbox')).toBe(true);

  for (let press = 0; press < 8; press++) {
    await page.keyboard.press('Tab');
    const isOutside = await page.evaluate(
      () => document.activeElement !== document.body && !document.activeElement?.closest('dialog'),
    );
    expect(isOutside).toBe(false);
  }

  await page.keyboard.press('Escape');
  await expect.poll(() => dialog.count()).toBe(0);
  await hasFocus(button('Dialog')).toBe(true);
});

it.each([
  ['button', 'More in the dialog', 'menuitem'],
  ['combobox', 'Opens on', 'option'],
] as const)('closes what a %s opened in a dialog before the dialog', async (role, name, choice) => {
  await button('Dialog').click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole(role, { name }).click();
  await expect.poll(() => dialog.getByRole(choice).first().isVisible()).toBe(true);

  await page.keyboard.press('Escape');
  await expect.poll(() => dialog.getByRole(choice).first().isVisible()).toBe(false);
  expect(await dialog.count()).toBe(1);

  await page.keyboard.press('Escape');
  await expect.poll(() => dialog.count()).toBe(0);
});

it('keeps toasts within reach, whatever dialog opens and closes meanwhile', async () => {
  const dialog = page.getByRole('dialog');
  await button('Error').click();
  await button('Dialog').click();
  await button('Retry').click();
  expect(await dialog.count()).toBe(1);

  await button('More in the dialog').click();
  await page.getByRole('menuitem', { name: 'Save as new' }).click();
  await page.getByText('Saved.').waitFor();
  await page.keyboard.press('Escape');
  await expect.poll(() => dialog.count()).toBe(0);
  await button('Dismiss').click();
  expect(await page.getByText('Saved.').count()).toBe(0);
});

it('selects nothing by a double click beside the buttons of a dialog', async () => {
  await button('Dialog').click();
  await page
    .getByRole('dialog')
    .locator('footer')
    .dblclick({ position: { x: 8, y: 8 } });
  expect(await page.evaluate('getSelection().toString()')).toBe('');
});

it('gives the focus back to the button whose menu opened the dialog', async () => {
  await button('More').click();
  await page.getByRole('menuitem', { name: 'Save the workspace' }).click();
  await hasFocus(page.getByRole('dialog').getByRole('textbox')).toBe(true);

  await page.keyboard.press('Escape');
  await hasFocus(button('More')).toBe(true);
});

it('gives the focus back to the button whose popover had it', async () => {
  await button('Popover').click();
  await page.getByRole('checkbox', { name: 'Five stars' }).focus();
  await page.keyboard.press('Escape');
  await hasFocus(button('Popover')).toBe(true);
});

it('takes a typed slider value, and a double click puts it back', async () => {
  const exposure = page.getByRole('textbox', { name: 'Exposure' }).first();
  await exposure.fill('1,5');
  await exposure.press('Enter');
  expect(await exposure.inputValue()).toBe('+1.50 EV');

  await page.getByText('Exposure').first().dblclick();
  expect(await exposure.inputValue()).toBe('0.00 EV');
});
