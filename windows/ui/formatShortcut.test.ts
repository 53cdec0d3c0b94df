import { expect, it } from 'vitest';
import { formatShortcut } from './formatShortcut.ts';

it.each([
  ['Mod+Shift+C', '⇧⌘C', 'Ctrl+Shift+C'],
  ['Alt+ArrowLeft', '⌥←', 'Alt+←'],
  ['1', '1', '1'],
])('%s is written as the platform does', (shortcut, onMac, elsewhere) => {
  expect(formatShortcut(shortcut, true)).toBe(onMac);
  expect(formatShortcut(shortcut, false)).toBe(elsewhere);
});
