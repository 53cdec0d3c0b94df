import { afterEach, expect, it, vi } from 'vitest';
import { interpolateMessage, translatorFor } from './translator.ts';

afterEach(() => vi.unstubAllGlobals());

it("says a text in the window's language, else in English", () => {
  const t = translatorFor({ 'common.close': '閉じる' });
  expect(t('common.close')).toBe('閉じる');
  expect(t('app.splash.scanning', { count: 12 })).toBe('Scanning… 12 files found');
});

it.each([
  ['MacIntel', 'edit.undo', 'Undo (Cmd+Z)'],
  ['Win32', 'edit.undo', 'Undo (Ctrl+Z)'],
  ['MacIntel', 'remote.openLocal', 'Open on this Mac (localhost)'],
  ['Linux x86_64', 'remote.openLocal', 'Open on this PC (localhost)'],
] as const)('speaks of the keys and the computer as on %s: %s', (platform, key, expected) => {
  vi.stubGlobal('navigator', { platform });
  expect(translatorFor({})(key)).toBe(expected);
});

it.each([
  ['{{count}} files', { count: 3 }, '3 files'],
  ['{{ count }} files', { count: 0 }, '0 files'],
  ['{{date}}: {{count}}', { count: 2.5, date: null }, ': 2.5'],
  ['{{count}} files', { total: 3 }, '{{count}} files'],
  ['{{count}} files', undefined, '{{count}} files'],
  ['Delete {{name}}, {{count}} files?', { name: '{{count}} $&', count: 3 }, 'Delete {{count}} $&, 3 files?'],
])('fills "%s" with %j', (text, values, expected) => {
  expect(interpolateMessage(text, values)).toBe(expected);
});
