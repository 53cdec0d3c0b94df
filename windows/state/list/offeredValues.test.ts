import { expect, it } from 'vitest';
import { exampleState } from './exampleState.ts';
import { getShotExifCandidates, getUniqueValues } from './offeredValues.ts';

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
const draft = { focalLength: [], focusDistance: [], aperture: [], exposureTime: [], iso: [] };
const filtered = (filters: Partial<typeof state.filters>) => ({
  ...state,
  filters: { ...state.filters, ...filters },
});

it('offers every value, and the files without one last', () => {
  expect(getUniqueValues(state)).toEqual({
    codec: ['JPG', 'NEF', '__nodata__'],
    colorCategory: ['MOV / SDR', 'NEF'],
    cameraModel: ['Z 6', 'Z 8', '__nodata__'],
    lens: ['__nodata__'],
    resolution: ['__nodata__'],
    fps: ['__nodata__'],
    focalLength: ['24 mm', '105 mm', '__nodata__'],
    profile: ['__nodata__'],
  });
});

it('narrows each list by all filters but its own', () => {
  const both = getUniqueValues(filtered({ codec: ['NEF'], cameraModel: ['Z 6'] }));
  expect(both).toMatchObject({ codec: ['JPG'], cameraModel: ['Z 8'], focalLength: [] });
  const oneAndAName = getUniqueValues(filtered({ codec: ['NEF'], fileNamePattern: '3' }));
  expect(oneAndAName).toMatchObject({ codec: ['JPG'], cameraModel: [] });
});

it('counts what pictures were taken with, by the choice that is being made', () => {
  expect(getShotExifCandidates(filtered({ iso: ['1'] }), draft)).toEqual({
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
  expect(getShotExifCandidates(state, { ...draft, aperture: ['f/11'] })).toMatchObject({
    aperture: [{}, {}, {}, {}],
    iso: [{ value: '1000', count: 1 }],
  });
});

it('stays the same while the values do', () => {
  const values = getUniqueValues(state);
  expect(getUniqueValues({ ...state, fileRatings: new Map() })).toBe(values);
  expect(getUniqueValues({ ...state, files: [...state.files] })).toBe(values);
});
