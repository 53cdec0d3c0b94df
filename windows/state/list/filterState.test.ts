import { expect, it } from 'vitest';
import { createDefaultFilters, hasActiveFilters, readSavedFilters } from './filterState.ts';

it('takes what is usable of saved filters, but no AI search', () => {
  const saved = {
    codec: ['avc1'],
    lens: 'Z 50',
    iso: [100],
    metadataState: ['pending', 'lost'],
    ratingFilter: { mode: 'gte', value: 3 },
    dateFrom: null,
    hasGpx: 'yes',
    colorLabel: [0, 2],
    aiClipPaths: ['/a'],
    unheardOf: 1,
  };
  expect(readSavedFilters(saved)).toEqual({
    codec: ['avc1'],
    ratingFilter: { mode: 'gte', value: 3 },
    dateFrom: null,
    colorLabel: [0, 2],
  });
  expect([null, 'codec', ['avc1']].map(readSavedFilters)).toEqual([{}, {}, {}]);
});

it.each([
  [{}, false],
  [{ customTagMode: 'or' }, false],
  [{ aiClipPaths: [] }, false],
  [{ hasCritique: false }, true],
  [{ petType: 'cat' }, true],
  [{ fileNamePattern: '*' }, true],
  [{ colorLabel: [0] }, true],
] as const)('%o are active filters: %s', (filters, areActive) => {
  expect(hasActiveFilters({ ...createDefaultFilters(), ...filters })).toBe(areActive);
});
