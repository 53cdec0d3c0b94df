/*
 * Compares the texts of each language with the English ones, in script, in order and in the values
 * they name. textsOf flattens a catalogue into pairs of path and text, calling each function with
 * a proxy that answers any property with its name in braces. The last test passes real values, to
 * reach the branches that the proxy's non-empty strings skip.
 */
import { describe, expect, it } from 'vitest';
import { LANGUAGES, type Language } from '../../common/settings/language.ts';
import { getMainMessages } from './index.ts';
import { getTroubleMessages } from './troubleMessages.ts';

/**
 * The patterns carry no g flag, since test() would then remember its position from one text to the
 * next.
 */
const SCRIPTS = {
  ja: /[\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Han}]/u,
  en: /[a-z]/i,
  'zh-Hans': /\p{Script=Han}/u,
  'zh-Hant': /\p{Script=Han}/u,
  ko: /\p{Script=Hangul}/u,
};

/** Stands for any arguments: each is its own name in braces. */
const namedPlaces = new Proxy({}, { get: (_, name) => `{${String(name)}}` });

/** Every text of a catalogue under its path, such as "export.replace". */
function textsOf(catalogue: object, path = ''): [string, string][] {
  // For export.replace, the inner call gets the path "export." and adds "replace".
  return Object.entries(catalogue).flatMap(([key, entry]) => {
    if (typeof entry === 'object') return textsOf(entry, `${path}${key}.`);
    return [[path + key, typeof entry === 'function' ? entry(namedPlaces) : entry]];
  });
}

function allTexts(language: Language) {
  return [...textsOf(getMainMessages(language)), ...textsOf(getTroubleMessages(language), 'trouble.')];
}

function placesIn(text: string) {
  // match() gives null for a text without places, which Set turns into an empty set. Sorting
  // allows for a different word order.
  return [...new Set(text.match(/\{\w+\}/g))].sort();
}

describe.each(LANGUAGES)('the texts in %s', (language) => {
  it('are all written in that language', () => {
    // The names in braces are Latin letters and would pass as English, so they are removed first.
    // One fitting character is enough, which leaves room for names such as ffmpeg.
    const foreign = allTexts(language).filter(
      ([, text]) => !SCRIPTS[language].test(text.replace(/\{\w+\}/g, '')),
    );
    expect(foreign).toEqual([]);
  });

  it('name everything that the English ones name', () => {
    const places = (texts: [string, string][]) => texts.map(([path, text]) => [path, placesIn(text)]);
    // Arrays are compared in order, so the entries of a catalogue must also follow the English
    // sequence.
    expect(places(allTexts(language))).toEqual(places(allTexts('en')));
  });

  it('point to the licences by the label of their menu item', () => {
    const messages = getMainMessages(language);
    expect(messages.aboutNotices).toContain(messages.acknowledgements);
  });

  it('leave out what is not known', () => {
    const { scanner, cloudKit, ffmpeg, davinci } = getMainMessages(language);
    const scan = { folderName: 'Card', scanLabel: scanner.deltaScan, issueCount: 3 };
    const complete = scanner.warning({ ...scan, deletedFilesSkipped: false });
    const skipped = scanner.warning({ ...scan, deletedFilesSkipped: true });
    expect(skipped.startsWith(complete) && skipped.length > complete.length).toBe(true);

    expect(cloudKit.deletingRatings({})).toMatch(/(\.\.\.|…)$/);
    // Zero is a known count and must be shown.
    expect(cloudKit.deletingRatings({ count: 0 })).toContain('0');

    expect(ffmpeg.extractFailed({ timeSeconds: '1.50', detail: '' })).not.toMatch(/[:：]/);

    const exit = { code: 7, scriptPath: '/tmp/render.py' };
    // A dot does not match a line break, so the exit code has to stand in the first line.
    expect(davinci.pythonExited({ ...exit, detail: '' })).toMatch(/^.*7.*\n\n.*\/tmp\/render\.py$/);
    expect(davinci.pythonExited({ ...exit, detail: 'No module' })).toMatch(
      /^No module\n\n.*\/tmp\/render\.py$/,
    );
  });
});
