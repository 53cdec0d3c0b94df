import { expect, it } from 'vitest';
import { normalizeCustomTagSettings } from '../../common/library/customTags.ts';
import { markForKey } from './markKeys.ts';

const tags = [
  { id: 'a', code: 'A' },
  { id: 'b', code: 'B' },
];
const SETTINGS = [
  { tags },
  { tags, enabled: true },
  { tags, enabled: true, numberShortcutSwapEnabled: true },
];

it.each([
  // The keys, then what they do with tags off, on, and swapped.
  ['2', 'rating 2', 'rating 2', 'addTag b'],
  ['0', 'rating 0', 'rating 0', 'clearTags'],
  ['7', '', '', 'nothing'],
  ['Shift 2', 'rating 2', 'rating 2', 'rating 2'],
  ['Control 2', 'nothing', 'addTag b', 'rating 2'],
  ['Control 0', 'nothing', 'clearTags', 'rating 0'],
  ['Control 7', 'nothing', 'nothing', 'nothing'],
  ['Control Shift 2', '', '', ''],
  ['Shift R', 'colorLabel 4', 'colorLabel 4', 'colorLabel 4'],
  ['y', 'colorLabel 0', 'colorLabel 0', 'colorLabel 0'],
  ['Control r', '', '', ''],
])('%s: %s, %s, %s', (keys, ...expected) => {
  const event = {
    key: keys.slice(-1),
    code: '',
    altKey: false,
    shiftKey: keys.includes('Shift'),
    ctrlKey: keys.includes('Control'),
    metaKey: false,
  };
  const marks = SETTINGS.map((settings) => markForKey(event, normalizeCustomTagSettings(settings)));
  expect(marks.map((mark) => Object.values(mark ?? {}).join(' '))).toEqual(expected);
});

it.each([
  ['ㅈ', 'KeyW', { kind: 'colorLabel', colorId: 2 }],
  ['"', 'Digit3', { kind: 'rating', rating: 3 }],
])('%s is what the key bears beside it', (key, code, expected) => {
  const event = { key, code, altKey: false, shiftKey: false, ctrlKey: false, metaKey: false };
  expect(markForKey(event, normalizeCustomTagSettings({}))).toEqual(expected);
});
