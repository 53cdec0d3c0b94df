/*
 * Checks the texts of the status bar as a whole: each case changes a few fields of an idle status
 * and lists every text that should then appear, in the order of the bar. Items that should stay
 * hidden are covered too, as any extra text makes the lists differ.
 */
import { expect, it } from 'vitest';
import { STATUS_ITEMS, type Status } from './statusItems.ts';

/**
 * Nothing is under way here: `metadataProgress` of 1 counts as finished, and a metadata total of 0
 * hides the counts that depend on it.
 */
const idle: Status = {
  hasFolders: true,
  counts: {
    files: 50,
    filtered: 50,
    byKind: new Map(),
    metadata: { total: 0, loaded: 0, pending: 0, noData: 0 },
  },
  missing: 0,
  selected: 0,
  movingRoot: null,
  isScanning: false,
  metadataProgress: 1,
  thumbnailShare: null,
  scrub: null,
  lightroom: null,
  isCompressing: false,
  compression: null,
  regeneration: null,
  drawnEdits: null,
  exported: null,
  syncText: null,
  lastSync: null,
};
const { counts } = idle;
/**
 * 24 of 50 gives the 48% of the cache item, while the 26% beside the metadata count comes from
 * `metadataProgress`, 0.255 rounded.
 */
const metadata = { total: 50, loaded: 24, pending: 25, noData: 1 };
const allFiles = 'common.fileCount 50';

// Each status is spread over `idle` only one level deep, so a case that changes `counts` has to
// spread the idle counts itself.
it.each<[string, Partial<Status>, string[]]>([
  ['no folder', { hasFolders: false, selected: 2, missing: 4 }, ['status.ready']],
  ['nothing to do', {}, [allFiles]],
  [
    'filters, a selection and some kinds of files',
    {
      selected: 2,
      counts: { ...counts, filtered: 7, byKind: new Map(Object.entries({ still: 40, NRAW: 10 })) },
    },
    ['common.filteredFileCount 7 50', 'common.selectedCount 2', '10 N-RAW', '40 status.still'],
  ],
  ['files that are all out of reach', { missing: 3 }, [allFiles]],
  [
    'metadata that is being read',
    { isScanning: true, metadataProgress: 0.255, counts: { ...counts, metadata }, missing: 30 },
    [
      'status.scanning',
      allFiles,
      'status.metadataProgress 24 50 (26%)',
      'status.pendingCount 25',
      'status.noDataCount 1',
      'status.missingCount 30',
      'status.buildingCache 48%',
    ],
  ],
  ['thumbnails, while nothing is counted', { thumbnailShare: 0 }, [allFiles, 'status.buildingCache ...']],
  ['thumbnails that are all made', { thumbnailShare: 1 }, [allFiles]],
  [
    'scrub strips, which hide the cloud',
    { scrub: { completed: 1, total: 2 }, syncText: 'Checking', lastSync: 0 },
    [allFiles, 'status.buildingCache ...'],
  ],
  ['the cloud at work', { syncText: 'Checking', lastSync: 0 }, [allFiles, 'Checking']],
  [
    'the cloud at rest',
    { lastSync: new Date(2024, 2, 7, 9, 5).getTime() },
    [allFiles, 'status.synced 3/7 09:05'],
  ],
  [
    'other work',
    {
      lightroom: { current: 1, total: 3 },
      movingRoot: { name: 'Archive', count: 2, total: 8 },
      isCompressing: true,
      regeneration: { current: 1, total: 3 },
      exported: { current: 2, total: 9 },
    },
    [
      'app.common.rootMoving Archive 2 8',
      allFiles,
      'Lr 1/3',
      'status.compressing ...',
      'status.rescanning 1 3 33',
      'status.exporting 2 9',
    ],
  ],
  ['a regeneration of nothing', { regeneration: { current: 0, total: 0 } }, [allFiles]],
])('shows %s', (_, status, expected) => {
  const texts = STATUS_ITEMS.flat().map(({ text }) =>
    text({ ...idle, ...status }, (key, ...[values]) => [key, ...Object.values(values ?? {})].join(' ')),
  );
  expect(texts.filter(Boolean)).toEqual(expected);
});
