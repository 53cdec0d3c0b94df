/*
 * Checks which values a filter offers and how many files it counts for each. Five stills and their
 * metadata replace those of the store, and `offered` applies the chosen filters and reduces the
 * result to pairs.
 */
import { expect, it } from 'vitest';
import type { FileEntry } from '../../../../common/mediaFile.ts';
import {
  type FileListInputs,
  type FilterState,
  NODATA_SENTINEL,
  useFileStore,
} from '../../../state/index.ts';
import { offeredValues } from './offeredValues.ts';
import { VALUE_FILTERS } from './valueFilters.ts';

/**
 * The fourth photo has an empty lens and the last has no metadata at all; both count as having no
 * lens.
 */
const photos = [
  { lensModel: '35mm', cameraModel: 'Z 8', fps: '' },
  { lensModel: '35mm', cameraModel: 'Z 6', fps: '' },
  { lensModel: '85mm', cameraModel: 'Z 8', fps: '' },
  { lensModel: '', cameraModel: 'Z 8', fps: '' },
  undefined,
];
const files = photos.map(
  (_, number): FileEntry => ({
    filePath: `/${number}.nef`,
    fileName: `${number}.nef`,
    fileSize: 1,
    mtime: 1,
    extension: '.nef',
    codecType: 'NEF',
    mediaType: 'still',
  }),
);

function offered(field: string, chosen: Partial<FilterState> = {}): [value: string, count: number][] {
  const state: FileListInputs = {
    ...useFileStore.getState(),
    files,
    fileMetadataMap: new Map(
      photos.flatMap((photo, number) => (photo ? [[`/${number}.nef`, photo] as const] : [])),
    ),
  };
  const filter = VALUE_FILTERS.find((one) => one.field === field);
  if (!filter) throw new Error(`There is no filter for ${field}`);
  const filters = { ...state.filters, ...chosen };
  return offeredValues(filter, { ...state, filters }).map(({ value, count }) => [value, count]);
}

it('counts the files that each value would show', () => {
  const lenses = [
    ['35mm', 2],
    ['85mm', 1],
    [NODATA_SENTINEL, 2],
  ];
  expect(offered('lens')).toEqual(lenses);
  // A filter's own choice doesn't narrow its counts, or every other lens would drop to 0.
  expect(offered('lens', { lens: ['85mm'] })).toEqual(lenses);
  // Of the files from a Z 8, one has each lens and one has none.
  expect(offered('lens', { cameraModel: ['Z 8'] })).toEqual(lenses.map(([lens]) => [lens, 1]));
  expect(offered('fps')).toEqual([[NODATA_SENTINEL, 1]]);
});

it('still offers what was chosen before other filters left no such file', () => {
  // Only the second file is from a Z 6, so 35mm counts 1, and the chosen 85mm stays in front with
  // 0.
  expect(offered('lens', { lens: ['85mm'], cameraModel: ['Z 6'] })).toEqual([
    ['85mm', 0],
    ['35mm', 1],
  ]);
});
