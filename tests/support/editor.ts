// For tests of the editor. The library of photographs comes from `viewer.ts`.
import type { Page } from 'playwright-core';
import { card } from './viewer.ts';

export const editor = (page: Page) => page.locator('.edit-mode-root');

/** Has the size and the place of the picture on screen. */
export const editorPicture = (page: Page) => page.locator('[data-edited-picture]');

/** Waits until the edit of the file is read, and its final picture is drawn. */
export async function editorReady(page: Page, name: string): Promise<void> {
  await page.locator(`[data-preview-area="${name}"][aria-busy="false"]`).waitFor();
}

/** Opens a photo from the grid, by the editor's key. */
export async function openEditor(page: Page, name: string): Promise<void> {
  await card(page, name).click();
  await page.keyboard.press('ControlOrMeta+e');
  await editorReady(page, name);
}

export async function pressKeys(page: Page, ...keys: string[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key);
}

/** The sliders and the other settings in one record; null while nothing is stored for the path. */
export async function storedEdit(page: Page, filePath: string): Promise<Record<string, unknown> | null> {
  const row = await page.evaluate((path) => Object(globalThis).vexaAPI.editParamsGet(path), filePath);
  return row ? { ...JSON.parse(row.paramsJson), ...JSON.parse(row.cropJson) } : null;
}
