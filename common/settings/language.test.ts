import { expect, it } from 'vitest';
import { resolveLanguage } from './language.ts';

it.each([
  ['ja-JP', 'ja'],
  [' JA_jp ', 'ja'],
  ['ko-KR', 'ko'],
  ['zh-Hant-CN', 'zh-Hant'],
  ['zh_TW', 'zh-Hant'],
  ['zh-HK', 'zh-Hant'],
  ['zh-MO', 'zh-Hant'],
  ['zh', 'zh-Hans'],
  ['zh-SG', 'zh-Hans'],
  ['zh-Hans-HK', 'zh-Hans'],
  ['zh-tww', 'zh-Hans'],
  ['fr-FR', 'en'],
  ['jav', 'en'],
  ['', 'en'],
])('speaks to a system set to "%s" in %s', (locale, language) => {
  expect(resolveLanguage('system', locale)).toBe(language);
});

it("puts the user's choice first", () => {
  expect(resolveLanguage('zh-Hant', 'ja-JP')).toBe('zh-Hant');
});
