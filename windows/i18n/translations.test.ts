import { describe, expect, it } from 'vitest';
import { en } from './en/index.ts';
import { ja } from './ja/index.ts';
import { ko } from './ko/index.ts';
import { rawFailureTexts } from './rawFailureTexts.ts';
import { zhHans } from './zhHans/index.ts';
import { zhHant } from './zhHant/index.ts';

const HAN = /\p{Script=Han}/u;
const KANA_OR_HAN = /[\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Han}]/u;
const HANGUL = /\p{Script=Hangul}/u;

/** Placeholders, and words common to all languages. Any other text without lower case is an abbreviation. */
const UNTRANSLATED = /\{\{\w+\}\}|Apple|10-bit/g;

/** Every key with the placeholders of its text. */
function placeholdersOf(messages: Record<string, string>): Set<string> {
  const placeholders = (text: string) => [...text.matchAll(/\{\{.*?\}\}/g)].sort().join('');
  return new Set(Object.entries(messages).map(([key, text]) => `${key}: ${placeholders(text)}`));
}

describe.each([
  ['ja', ja, KANA_OR_HAN],
  ['zh-Hans', zhHans, HAN],
  ['zh-Hant', zhHant, HAN],
  ['ko', ko, HANGUL],
])('the texts in %s', (language, messages, script) => {
  it('are all written in that language', () => {
    const texts = Object.entries({ ...messages, ...rawFailureTexts(language) });
    const foreign = texts.filter(
      ([, text]) => !script.test(text) && /[a-z]{2}/.test(text.replace(UNTRANSLATED, '')),
    );
    expect(foreign).toEqual([]);
  });

  it('have the placeholders of the English ones, and no others', () => {
    expect(placeholdersOf(messages)).toEqual(placeholdersOf(en));
  });
});
