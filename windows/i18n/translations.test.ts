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

/** Places, and what stands in every language. What has no small letters besides is an abbreviation. */
const UNTRANSLATED = /\{\{\w+\}\}|Apple|10-bit/g;

/** Every key with the places of its text. */
function placesOf(messages: Record<string, string>): Set<string> {
  const places = (text: string) => [...text.matchAll(/\{\{.*?\}\}/g)].sort().join('');
  return new Set(Object.entries(messages).map(([key, text]) => `${key}: ${places(text)}`));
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

  it('have the places of the English ones, and no others', () => {
    expect(placesOf(messages)).toEqual(placesOf(en));
  });
});
