import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { getFileLuts, saveFileLuts } from './fileLuts.ts';

const { settings } = vi.hoisted(() => ({ settings: new Map<string, string>() }));
vi.mock('../store/index.ts', () => ({
  getSetting: (key: string) => settings.get(key) ?? null,
  setSetting: (key: string, value: string) => void settings.set(key, value),
}));

beforeEach(() => void vi.useFakeTimers({ now: 2000 }));
afterEach(() => void vi.useRealTimers());

it('stamps the assignments that were made, changed or taken back', () => {
  settings.set('fileLuts', JSON.stringify({ same: 'a', other: 'a', gone: 'a' }));
  settings.set('fileLutTimestamps', JSON.stringify({ same: 1, other: 1, earlier: 1 }));
  const fileLuts = { same: 'a', other: 'b', added: 'a' };

  saveFileLuts(fileLuts);
  expect(getFileLuts()).toEqual(fileLuts);
  const stamps = JSON.parse(settings.get('fileLutTimestamps') ?? '');
  expect(stamps).toEqual({ same: 1, other: 2000, gone: 2000, added: 2000, earlier: 1 });
});

it('takes damaged maps for empty ones', () => {
  settings.set('fileLuts', '{"a');
  settings.set('fileLutTimestamps', 'null');
  expect(getFileLuts()).toEqual({});
  saveFileLuts({ a: 'b' });
  expect(settings.get('fileLutTimestamps')).toBe('{"a":2000}');
});
