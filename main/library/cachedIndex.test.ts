import { describe, expect, it } from 'vitest';
import type { PersistedManifest } from '../../common/library/packedManifest.ts';
import { filledRow, selectManifestMetadataFallbackPaths } from './cachedIndex.ts';

const many = (count: number) => Array.from({ length: count }, (_, number) => `/a/${number}.nef`);

it.each([
  ['all of few files', many(5000), null, 5000],
  ['none of many files', many(5001), null, 0],
  ['none of many files while the trash is shown', many(5001), '__trash__', 0],
  ['all of many files in the shown folder', [...many(5001), '/ab/1.nef'], '/a', 5001],
])('parses the metadata of %s', (_what, filePaths, activeFolder, count) => {
  expect(selectManifestMetadataFallbackPaths(filePaths, activeFolder)).toHaveLength(count);
});

describe('an index row that is filled from metadata', () => {
  type Row = PersistedManifest['indexMap'][string];
  const metadata = { codec: 'NEF', resolution: '2x1', fps: '', preRotated: true, orientation: null };
  const bare = filledRow(undefined, {}, null);

  it.each<[what: string, row: Partial<Row> | undefined, thumbPath: string | null, filled: Partial<Row>]>([
    ['is made when there is none', undefined, null, { codec: 'NEF', fps: '', preRotated: 1, thumbReady: 0 }],
    [
      'keeps what it has',
      { codec: 'RAW', preRotated: 0, fps: null },
      null,
      { codec: 'RAW', preRotated: 0, fps: '' },
    ],
    ['gets the cached thumbnail', { thumbPath: '' }, '/b.jpg', { thumbPath: '/b.jpg', thumbReady: 1 }],
    ['keeps its own thumbnail', { thumbPath: '/a.jpg' }, '/b.jpg', { thumbPath: '/a.jpg', thumbReady: 1 }],
  ])('%s', (_what, row, thumbPath, filled) => {
    const given = row && { ...bare, ...row };
    expect(filledRow(given, metadata, thumbPath)).toMatchObject({ ...filled, metadataReady: 1 });
  });
});
