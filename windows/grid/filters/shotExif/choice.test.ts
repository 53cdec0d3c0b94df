import { expect, it } from 'vitest';
import { type Choice, clearColumn, EMPTY_CHOICE, type HeldKeys, pressValue } from './choice.ts';

const listed = ['100', '200', '400', '800', '__nodata__'];
const before: Choice = { ...EMPTY_CHOICE, draft: { ...EMPTY_CHOICE.draft, focalLength: ['24 mm'] } };
const alone: HeldKeys = { shift: false, mod: false };
const shift: HeldKeys = { shift: true, mod: false };
const mod: HeldKeys = { shift: false, mod: true };

type Press = [value: string, keys: HeldKeys];
const after = (presses: readonly Press[]) =>
  presses.reduce((choice, [value, keys]) => pressValue(choice, 'iso', listed, value, keys), before);

it.each<[string, Press[], string[]]>([
  [
    'one at a time',
    [
      ['100', alone],
      ['400', alone],
    ],
    ['400'],
  ],
  [
    'several by toggling',
    [
      ['100', alone],
      ['400', mod],
      ['100', mod],
    ],
    ['400'],
  ],
  [
    'a range downwards',
    [
      ['200', alone],
      ['800', shift],
    ],
    ['200', '400', '800'],
  ],
  [
    'a range upwards, onto what is there',
    [
      ['400', alone],
      ['100', shift],
    ],
    ['400', '100', '200'],
  ],
  [
    'ranges from the same value, which take nothing away',
    [
      ['200', alone],
      ['800', shift],
      ['100', shift],
    ],
    ['200', '400', '800', '100'],
  ],
  ['as without Shift while there is no anchor', [['400', shift]], ['400']],
])('chooses %s', (_, presses, iso) => {
  expect(after(presses).draft).toEqual({ ...before.draft, iso });
});

it('forgets the anchor with the choice', () => {
  const cleared = clearColumn(after([['100', alone]]), 'iso');
  expect(cleared.draft.iso).toEqual([]);
  expect(pressValue(cleared, 'iso', listed, '400', shift).draft.iso).toEqual(['400']);
});
