import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { clockError, correctedTime, readTypedTime } from './corrections.ts';

beforeAll(() => void vi.stubEnv('TZ', 'Europe/Berlin'));
afterAll(() => void vi.unstubAllEnvs());

const anchor = '2024-05-03 10:00:00';
it.each([
  ['the anchor', anchor, '11:00:00', anchor, '2024-05-03 11:00:00'],
  ['a later file', anchor, '11:00:00', '2024-05-03 10:00:30', '2024-05-03 11:00:30'],
  ['an earlier one', anchor, '11:00:00', '2024-05-03 09:59:00', '2024-05-03 10:59:00'],
  ['one of the day before', anchor, '08:00:00', '2024-05-03 01:30:00', '2024-05-02 23:30:00'],
  ['one with a fraction', anchor, '10:00:01', '2024-05-03 10:00:00.750', '2024-05-03 10:00:01'],
  ['one with less of it than the anchor', `${anchor}.75`, '11:00:00', `${anchor}.10`, '2024-05-03 11:00:00'],
  ['one before summer time', anchor, '11:00:00', '2024-03-31 01:30:00', '2024-03-31 03:30:00'],
])('moves %s by the error of the clock', (_, anchorTime, typed, current, corrected) => {
  const typedTime = `2024-05-03 ${typed}`;
  expect(correctedTime(current, clockError(anchorTime, typedTime), typedTime)).toEqual({
    overriddenCreationTime: corrected,
    source: 'bulk-shift',
  });
});

it.each([
  ['the file has no time', anchor, null],
  ['the anchor has none', null, anchor],
])('gives a file the typed time when %s', (_, anchorTime, current) => {
  const typedTime = '2024-05-03 11:00:00';
  expect(correctedTime(current, clockError(anchorTime, typedTime), typedTime)).toEqual({
    overriddenCreationTime: typedTime,
    source: 'manual',
  });
});

it.each([
  ['2024-05-03T10:15', '2024-05-03 10:15:00'],
  ['2024-05-03T10:15:07', '2024-05-03 10:15:07'],
  ['0024-05-03T10:15', null],
  ['', null],
])('reads "%s" from the field as %s', (input, time) => {
  expect(readTypedTime(input)).toBe(time);
});
