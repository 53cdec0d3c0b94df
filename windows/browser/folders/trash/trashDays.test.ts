import { expect, it } from 'vitest';
import { shortSize, trashDays } from './trashDays.ts';

it.each([
  [1536, '2K'],
  [1024 ** 2, '1024K'],
  [1024 ** 2 * 2.5, '3M'],
  [1024 ** 3, '1024M'],
  [1024 ** 3 * 1.5, '1.5G'],
])('%i bytes are %s', (bytes, text) => {
  expect(shortSize(bytes)).toBe(text);
});

it('groups what was deleted by the days of this computer', () => {
  const unit = (deletedAt: Date, fileCount: number) => ({
    trashUnitId: `${deletedAt}`,
    deletedAt: deletedAt.getTime(),
    fileCount,
    totalSize: 1,
  });
  const units = [
    unit(new Date(2026, 4, 2, 0, 1), 2),
    unit(new Date(2026, 4, 1, 23, 59), 5),
    unit(new Date(2026, 4, 1, 9), 1),
  ];
  expect(trashDays(units)).toEqual([
    { date: '2026-05-02', units: units.slice(0, 1), fileCount: 2 },
    { date: '2026-05-01', units: units.slice(1), fileCount: 6 },
  ]);
});
