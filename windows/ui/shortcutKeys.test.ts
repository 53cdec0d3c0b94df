import { expect, it } from 'vitest';
import { shortcutKeys } from './shortcutKeys.ts';

it.each([
  ['Mod+Shift+C', '⇧⌘C', 'Ctrl+Shift+C'],
  ['Alt+ArrowLeft', '⌥←', 'Alt+←'],
  ['1', '1', '1'],
])('%s is written as the platform does', (shortcut, onMac, elsewhere) => {
  expect(shortcutKeys(shortcut, true)).toBe(onMac);
  expect(shortcutKeys(shortcut, false)).toBe(elsewhere);
});
