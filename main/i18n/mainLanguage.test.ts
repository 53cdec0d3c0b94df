/*
 * Checks that the main process texts follow the language choice without being configured again,
 * and fall back to the system's locale when reading the choice throws. The sources set by
 * configureMainI18n outlive a test, so the order matters.
 */
import { expect, it } from 'vitest';
import { configureMainI18n, getCurrentMainMessages, getMainMessages } from './index.ts';

it('follows a changed choice with the next text', () => {
  // Holds only before the first configureMainI18n call, while the built-in sources still answer
  // "system" and "en".
  expect(getCurrentMainMessages()).toBe(getMainMessages('en'));
  let preference: 'system' | 'ja' = 'system';
  configureMainI18n(
    () => preference,
    () => 'ko-KR',
  );
  expect(getCurrentMainMessages()).toBe(getMainMessages('ko'));
  preference = 'ja';
  expect(getCurrentMainMessages()).toBe(getMainMessages('ja'));
});

it('has texts also when the choice cannot be read', () => {
  const unreadable = () => {
    throw new Error('database disk image is malformed');
  };
  configureMainI18n(unreadable, () => 'ko-KR');
  expect(getCurrentMainMessages()).toBe(getMainMessages('ko'));
});
