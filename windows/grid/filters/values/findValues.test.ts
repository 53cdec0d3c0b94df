/*
 * Checks that `findValues` ignores spaces, case and character width, returns everything for an
 * empty search and nothing when no text matches.
 */
import { expect, it } from 'vitest';
import { findValues } from './findValues.ts';

const lenses = ['NIKKOR Z 24-120mm f/4 S', 'NIKKOR Z 100-400mm f/4.5-5.6 VR S', 'シグマ 35mm'];

it.each([
  ['', lenses],
  ['z24', [lenses[0]]],
  ['100-400MM ', [lenses[1]]],
  ['３５ｍｍ', [lenses[2]]],
  ['ｼｸﾞﾏ', [lenses[2]]],
  ['85', []],
])('finds by "%s"', (sought, found) =>
  expect(
    findValues(
      lenses.map((text) => ({ text })),
      sought,
    ).map(({ text }) => text),
  ).toEqual(found),
);
