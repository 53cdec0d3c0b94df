import { expect, it } from 'vitest';
import { dateRangeText } from './DateRangeFilter.tsx';

it.each([
  ['2024-03-05', '2024-11-20', '3/5 - 11/20'],
  ['2024-03-05', null, '3/5 -'],
  [null, '2024-11-20', '- 11/20'],
])('shortens %s to %s', (from, to, text) => expect(dateRangeText(from, to)).toBe(text));
