// The pages of the manual name buttons and menus in <i>, as they stand on the screen in the language of the page.
import { globSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { uniq } from 'es-toolkit';
import { expect, it } from 'vitest';
import { getMainMessages } from '../main/i18n/index.ts';
import { en } from '../windows/i18n/en/index.ts';
import { ja } from '../windows/i18n/ja/index.ts';

const root = path.resolve(import.meta.dirname, '..');
const read = (page: string) => readFileSync(path.join(root, 'resources/manual', page), 'utf8');

/** What stands in the elements of a page, such as all its keys. */
function inElements(page: string, element: string): string[] {
  const found = page.matchAll(new RegExp(`<${element}>([^]*?)</${element}>`, 'g'));
  return uniq([...found].map(([, text = '']) => text.replace(/\s+/g, ' ').replaceAll('&amp;', '&')));
}

/** Holds the few names that are the same in every language. */
const components = globSync('windows/**/*.{ts,tsx}', {
  cwd: root,
  exclude: ['windows/i18n/**', '**/*.test.*'],
})
  .map((file) => readFileSync(path.join(root, file), 'utf8'))
  .join();

it.each([
  ['index.html', 'en', en],
  ['index.ja.html', 'ja', ja],
] as const)('%s names buttons and menus as the screen does', (file, language, messages) => {
  const texts = Object.values({ ...getMainMessages(language), ...messages });
  const shown = new Set(texts.map((text) => String(text).replace(/\{\{\w+\}\}/g, '…')));
  const isShown = (name: string) =>
    shown.has(name) || components.includes(`'${name}'`) || components.includes(`"${name}"`);
  const names = inElements(read(file), 'i');
  expect(names.length).toBeGreaterThan(50);
  expect(names.filter((name) => !isShown(name))).toEqual([]);
});

it('has the same keys and commands in both languages', () => {
  const [english, japanese] = [read('index.html'), read('index.ja.html')];
  for (const element of ['kbd', 'code'])
    expect(inElements(japanese, element).sort()).toEqual(inElements(english, element).sort());
});
