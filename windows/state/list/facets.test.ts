import { expect, it } from 'vitest';
import { exampleState } from '../testing/exampleState.ts';
import { getShotExifCandidates, getUniqueValues, type ValueCount } from './facets.ts';
import { getFilteredFiles } from './filteredFiles.ts';
import { readSavedFilters } from './filterState.ts';

const nikon = { cameraMake: 'NIKON' };
const state = exampleState({
  1: {
    metadata: {
      codec: 'NEF',
      cameraModel: 'Z 8',
      fps: '',
      exposureTime: '1/250',
      aperture: 'f/11',
      iso: '1000',
    },
  },
  2: {
    metadata: {
      codec: 'NEF',
      cameraModel: 'Z 8',
      fps: '',
      exposureTime: '2s',
      aperture: 'f/2.8',
      iso: '200',
    },
  },
  3: {
    metadata: { ...nikon, codec: 'JPG', cameraModel: 'Z 6', focalLength: '105 mm', focusDistance: '12 m' },
  },
  4: {
    metadata: { ...nikon, codec: 'JPG', cameraModel: 'Z 6', focalLength: '24 mm', focusDistance: '1.5 m' },
  },
  5: {
    codecType: 'MOV',
    mediaType: 'movie',
    metadata: { exposureTime: 'auto', aperture: 'f/1.8', iso: '100' },
  },
});
const filtered = (filters: Partial<typeof state.filters>) => ({
  ...state,
  filters: { ...state.filters, ...filters },
});
const offered = (filters: Partial<typeof state.filters> = {}) =>
  Object.fromEntries(
    Object.entries<readonly ValueCount[]>(getUniqueValues(filtered(filters))).map(([field, values]) => [
      field,
      values.map(({ value, count }) => `${count} ${value}`),
    ]),
  );

it('offers every value with its number of files, and the files without one last', () => {
  expect(offered()).toMatchObject({
    codec: ['2 JPG', '2 NEF', '1 __nodata__'],
    colorCategory: ['1 MOV / SDR', '4 NEF'],
    cameraModel: ['2 Z 6', '2 Z 8', '1 __nodata__'],
    lens: ['5 __nodata__'],
    resolution: ['5 __nodata__'],
    fps: ['3 __nodata__'],
    focalLength: ['1 24 mm', '1 105 mm', '3 __nodata__'],
    profile: ['5 __nodata__'],
  });
});

it('narrows each list by all filters but its own', () => {
  expect(offered({ codec: ['NEF'] })).toMatchObject({
    codec: ['2 JPG', '2 NEF', '1 __nodata__'],
    cameraModel: ['2 Z 8'],
  });
  expect(offered({ codec: ['NEF'], cameraModel: ['Z 6'] })).toMatchObject({
    codec: ['2 JPG'],
    cameraModel: ['2 Z 8'],
    focalLength: [],
  });
  expect(offered({ codec: ['NEF'], fileNamePattern: '3' })).toMatchObject({
    codec: ['1 JPG'],
    cameraModel: [],
  });
});

it('counts what pictures were taken with, by the choice that is being made', () => {
  expect(getShotExifCandidates(filtered({ iso: ['1'] }), state.filters)).toMatchObject({
    focalLength: [
      { value: '24 mm', count: 1 },
      { value: '105 mm', count: 1 },
      { value: '__nodata__', count: 3 },
    ],
    focusDistance: [
      { value: '1.5 m', count: 1 },
      { value: '12 m', count: 1 },
    ],
    aperture: ['f/1.8', 'f/2.8', 'f/11']
      .map((value) => ({ value, count: 1 }))
      .concat({ value: '__nodata__', count: 2 }),
    exposureTime: ['2s', '1/250', 'auto']
      .map((value) => ({ value, count: 1 }))
      .concat({ value: '__nodata__', count: 2 }),
    iso: ['100', '200', '1000']
      .map((value) => ({ value, count: 1 }))
      .concat({ value: '__nodata__', count: 2 }),
  });
  expect(getShotExifCandidates(state, { ...state.filters, aperture: ['f/11'] })).toMatchObject({
    aperture: [{}, {}, {}, {}],
    iso: [{ value: '1000', count: 1 }],
  });
});

it('offers one frame rate for the clips of a phone, and filters by it', () => {
  const rates = [
    '29.987505',
    '30',
    '29.95008',
    '29.97003',
    '29.9676',
    '23.976',
    '239.74026',
    '24.98',
    '12.5',
    '0',
    'Unknown',
  ];
  const clips = rates.map((fps, index) => [index, { mediaType: 'movie' as const, metadata: { fps } }]);
  const phone = exampleState(Object.fromEntries(clips));
  expect(getUniqueValues(phone).fps?.map(({ value, count }) => `${count} ${value}`)).toEqual([
    '1 0',
    '1 12.5',
    '1 23.976024',
    '1 25',
    '2 29.97003',
    '3 30',
    '1 240',
    '1 __nodata__',
  ]);
  const filters = { ...phone.filters, ...readSavedFilters({ fps: ['29.987505', '29.95008'] }) };
  expect(getFilteredFiles({ ...phone, filters })).toHaveLength(3);
});

it('stays the same while the values do', () => {
  const values = getUniqueValues(state);
  expect(getUniqueValues({ ...state, fileRatings: new Map() })).toBe(values);
  expect(getUniqueValues({ ...state, files: [...state.files] })).toBe(values);
});
