/*
 * Checks which code and colour a new tag gets, and which lists can be saved.
 */
import { expect, it } from 'vitest';
import type { CustomTag } from '../../../../common/library/customTags.ts';
import { canBeSaved, duplicateCodes, newTag } from './tagDraft.ts';

/**
 * Ids come from the index, so tags with the same code still differ.
 */
const tagsWith = (...codes: string[]): CustomTag[] =>
  codes.map((code, order) => ({ id: `${order}`, code, description: '', color: '#ef4444', order }));

const numbered = (count: number) =>
  Array.from({ length: count }, (_, index) => `T${String(index + 1).padStart(2, '0')}`);

// The colour goes by the list's length, not by the code: both lists of three give #22c55e, and 16
// tags lead back to the first colour.
it.each<[codes: string[], code: string, color: string]>([
  [[], 'T01', '#ef4444'],
  [numbered(3), 'T04', '#22c55e'],
  [['T01', 'T03', 'SOL'], 'T02', '#22c55e'],
  [numbered(8), 'T09', '#8b5cf6'],
  [numbered(16), 'T17', '#ef4444'],
  [numbered(50), 'TAG', '#eab308'],
])('after %j comes %s', (codes, code, color) => {
  expect(newTag(tagsWith(...codes))).toMatchObject({ code, color, order: codes.length });
});

// Empty codes are not reported as shared, yet they prevent saving.
it.each<[codes: string[], shared: string[], isFit: boolean]>([
  [['SOL', 'GRP'], [], true],
  [['SOL', 'GRP', 'SOL'], ['SOL'], false],
  [['SOL', '', ''], [], false],
  [[], [], true],
])('%j can be saved: codes %j are shared, so %s', (codes, shared, isFit) => {
  expect([...duplicateCodes(tagsWith(...codes))]).toEqual(shared);
  expect(canBeSaved(tagsWith(...codes))).toBe(isFit);
});
