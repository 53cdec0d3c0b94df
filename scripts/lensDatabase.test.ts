// The lens helper, with the database that comes with the application.
import { beforeAll, describe, expect, it } from 'vitest';
import { NO_LENS_CORRECTIONS, sampleLensCorrectionProfile } from '../common/edit/lens/profile.ts';
import { makeTemporaryFolder } from '../common/testing/temporaryFolder.ts';
import type { Database } from '../helpers/lensDatabase/database.ts';
import { findLenses } from '../helpers/lensDatabase/findLenses.ts';
import { lensModelFor } from '../helpers/lensDatabase/interpolate.ts';
import { buildLensMap } from '../helpers/lensDatabase/lensMap.ts';
import type { Shot } from '../helpers/lensDatabase/messages.ts';
import { readDatabase } from '../helpers/lensDatabase/readDatabase.ts';
import { writeLensDatabase } from './lensDatabase.ts';

const folder = makeTemporaryFolder();
/**
 * Filled by beforeAll, which runs after the tables below are collected, so only the bodies of
 * tests may read it.
 */
let database: Database;

// Runs once, since all tests share the one database. The writer must come first: it empties the
// folder and puts the XML parts there that readDatabase then takes in.
beforeAll(() => {
  writeLensDatabase(folder);
  database = readDatabase(folder);
});

const NIKON = 'NIKON CORPORATION';

/**
 * Fills in what the lens search doesn't vary here: aperture, distance and picture size. The
 * mapping test spreads its own values over the result.
 */
function shotWith(
  cameraMake: string,
  cameraModel: string,
  lensModel: string | null,
  focalLength: number,
): Shot {
  return {
    cameraMake,
    cameraModel,
    lensModel,
    focalLength,
    aperture: 4,
    distance: 10,
    width: 6000,
    height: 4000,
  };
}

describe('finding the lens', () => {
  // The last column is compared with toEqual, not toBe, so that a row may hold a matcher such as
  // stringContaining instead of the full label.
  it.each([
    [NIKON, 'NIKON Z6_3', 'NIKKOR Z 24-70mm f/4 S', 30, 'Nikon Nikkor Z 24-70mm f/4 S'],
    [NIKON, 'NIKON Z f', 'NIKKOR Z 40mm f/2 (SE)', 40, 'Nikon Nikkor Z 40mm f/2'],
    [NIKON, 'NIKON Z 9', 'VR 70-200mm f/2.8E', 100, 'Nikon AF-S Nikkor 70-200mm f/2.8E FL ED VR'],
    [NIKON, 'NIKON D90', '24mm f/2.8 D', 24, 'Nikon AF Nikkor 24mm f/2.8D'],
    ['Canon', 'Canon EOS R6', 'EF100mm f/2.8L Macro IS USM', 100, 'Canon EF 100mm f/2.8L Macro IS USM'],
    ['Canon', 'Canon PowerShot A80', '7.8-23.4mm', 8, 'Canon PowerShot A80 & compatibles (Standard)'],
    ['SONY', 'ILCE-7M3', 'FE 24-70mm F2.8 GM', 30, 'Sony FE 24-70mm f/2.8 GM'],
    ['SONY', 'ILCE-7M3', 'ZEISS Batis 2/25', 25, 'Zeiss Batis 2/25'],
    ['Panasonic', 'DC-G9', 'LUMIX G VARIO 12-32/F3.5-5.6', 20, expect.stringContaining('12-32mm f/3.5-5.6')],
  ])('%s %s with %s', (make, model, lens, focalLength, label) => {
    const { selected, listed } = findLenses(database, shotWith(make, model, lens, focalLength));
    expect(selected?.candidate.label).toEqual(label);
    // Checks identity, not likeness: the selected entry must be the very object that leads the
    // list.
    expect(listed[0]).toBe(selected);
    // A set drops repeated keys, so equal sizes mean that no lens is listed twice.
    expect(new Set(listed.map(({ candidate }) => candidate.key)).size).toBe(listed.length);
  });

  // These shots leave doubt about the lens, so nothing may be selected, yet there must be a choice
  // of at least two. The first column serves the title alone.
  it.each([
    ['a newer edition', 'NIKON Z 8', 'NIKKOR Z 24-70mm f/2.8 S II', 30],
    ['a converter', 'NIKON Z 9', 'NIKKOR Z 100-400mm f/4.5-5.6 VR S Z TC-1.4x', 200],
    ['a description that fits several', 'NIKON D60', '18-55mm f/3.5-5.6 G VR', 18],
    ['an unknown camera', 'NIKON Z 99', 'NIKKOR Z 24-70mm f/4 S', 30],
    ['no name', 'NIKON Z 8', null, 50],
  ])('offers lenses but selects none for %s', (_what, model, lens, focalLength) => {
    const { selected, listed } = findLenses(database, shotWith(NIKON, model, lens, focalLength));
    expect(selected).toBeNull();
    expect(listed.length).toBeGreaterThan(1);
  });

  it('offers only what fits mount, sensor and focal length, and nothing for an unknown name', () => {
    // With null for the name, the camera and the focal length of 50 mm are what is left to narrow
    // the list.
    const labels = findLenses(database, shotWith(NIKON, 'NIKON Z 8', null, 50)).listed.map(
      ({ candidate }) => candidate.label,
    );
    expect(labels).toContain('Nikon AF-S Nikkor 50mm f/1.4G');
    // Comparing the filtered labels with an empty list, rather than counting them, makes a failure
    // print the lenses that don't belong.
    expect(labels.filter((label) => /Z DX|Canon RF|Z 85mm/.test(label))).toEqual([]);
    // A name that matches nothing differs from no name at all: null still offers lenses for the
    // camera, this one gives an empty list.
    expect(findLenses(database, shotWith(NIKON, 'NIKON Z 8', 'Pinhole 51mm f/99', 51)).listed).toEqual([]);
  });

  it('selects the lens that is asked for, unless it cannot have taken the shot', () => {
    const shot = shotWith(NIKON, 'NIKON Z 8', 'NIKKOR Z 24-70mm f/4 S', 50);
    // The third argument is the key of the wanted lens, maker and model in lower case with a bar
    // between them.
    const selectedBy = (key: string) => findLenses(database, shot, key).selected?.candidate.model;
    expect(selectedBy('nikon|nikkor z 50mm f/1.8 s')).toBe('Nikkor Z 50mm f/1.8 S');
    // An 85 mm lens can't take a shot at 50 mm, so the request is dropped and the name in the shot
    // decides again.
    expect(selectedBy('nikon|nikkor z 85mm f/1.8 s')).toBe('Nikkor Z 24-70mm f/4 S');
  });
});

// What lensfun 0.3.3 computes from the same entries: x and y of red, green and blue in pixels, and the gain. The first row
// is for the upper left corner, the second for the middle of the upper right quarter.
it.each([
  {
    lens: 'Canon PowerShot G12 & compatibles (Standard)',
    cropFactor: 4.63,
    shot: { focalLength: 6.1, aperture: 7.1, width: 4000, height: 3000 },
    expected: [
      [97.3, 72.85, 97.47, 72.97, 97.05, 72.66, 1.0],
      [2981.07, 763.33, 2980.51, 763.74, 2980.8, 763.52, 1.0],
    ],
  },
  {
    lens: 'Nikkor Z 14-30mm f/4 S',
    cropFactor: 1.5,
    shot: { focalLength: 29.6, aperture: 5, width: 4000, height: 3000 },
    expected: [
      [-15.57, -11.8, -15.24, -11.55, -15.4, -11.68, 1.3606],
      [2990.65, 756.14, 2990.49, 756.26, 2990.57, 756.2, 1.0811],
    ],
  },
  {
    lens: 'Nikkor Z 50mm f/1.8 S',
    cropFactor: 1.5,
    shot: { focalLength: 50.0, aperture: 4, width: 4000, height: 6000 },
    expected: [
      [0.97, 1.7, 0.94, 1.66, 0.78, 1.42, 1.1694],
      [3001.13, 1497.06, 3001.11, 1497.09, 3001.14, 1497.04, 1.0338],
    ],
  },
  {
    lens: 'Nikkor Z 24-200mm f/4-6.3 VR',
    cropFactor: 1.0,
    shot: { focalLength: 44.7, aperture: 7.1, width: 6000, height: 4000 },
    expected: [
      [-82.96, -55.47, -82.54, -55.19, -82.82, -55.38, 1.6873],
      [4497.32, 1000.95, 4497.12, 1001.09, 4497.26, 1001.0, 1.134],
    ],
  },
  {
    lens: 'E 24mm f/1.8 ZA',
    cropFactor: 1.534,
    shot: { focalLength: 24.0, aperture: 7.1, width: 6000, height: 4000 },
    expected: [
      [-44.66, -29.94, -43.44, -29.13, -44.05, -29.53, 1.0],
      [4499.52, 999.48, 4498.92, 999.88, 4499.22, 999.68, 1.0],
    ],
  },
  {
    lens: 'FE 100-400mm f/4.5-5.6 GM OSS',
    cropFactor: 1.0,
    shot: { focalLength: 207.2, aperture: 7.1, width: 4000, height: 3000 },
    expected: [
      [-33.09, -24.94, -32.92, -24.82, -32.81, -24.73, 1.2987],
      [2998.24, 750.45, 2998.15, 750.51, 2998.1, 750.55, 1.0137],
    ],
  },
  {
    lens: 'Nikon AF Nikkor 70-210mm f/4-5.6',
    cropFactor: 1.523,
    shot: { focalLength: 153.4, aperture: 4, width: 4000, height: 6000 },
    expected: [
      [-12.25, -18.12, -12.59, -18.63, -12.33, -18.24, 1.2646],
      [2998.78, 1500.58, 2999.0, 1500.25, 2998.96, 1500.3, 1.0732],
    ],
  },
])('maps $lens as the C library does', ({ lens, cropFactor, shot, expected }) => {
  // Several entries may bear the same model name, so the calibrations of all of them are joined
  // before one is derived for the shot.
  const calibrations = database.lenses
    .filter(({ model }) => model === lens)
    .flatMap((entry) => entry.calibrations);
  // The row's focal length, aperture and size replace the defaults, while the distance of 10
  // stays. The crop factor is passed by itself, as no camera is looked up here.
  const model = lensModelFor(calibrations, { ...shotWith('', '', null, 0), ...shot }, cropFactor);
  const map = buildLensMap(model, shot.width, shot.height, 65);
  const profile = { ...map, candidateKey: '', candidateLabel: '', availableCorrections: NO_LENS_CORRECTIONS };
  // Places are fractions of width and height: 0, 0 is the corner, and 0.75, 0.25 lies at 3000,
  // 1000 in a picture of 6000 x 4000.
  const samples = [
    sampleLensCorrectionProfile(profile, 0, 0),
    sampleLensCorrectionProfile(profile, 0.75, 0.25),
  ];
  // Even indexes are x and odd ones y. Half a pixel is taken off because the expected values count
  // from the centre of the first pixel: 0.75 of 4000 becomes 2999.5.
  const inPixels = (fraction: number, index: number) =>
    fraction * (index % 2 ? shot.height : shot.width) - 0.5;
  // The six coordinates are turned into pixels, the gain is left as it is. closeTo with 1 digit
  // allows a difference below 0.05 pixels, with 2 digits below 0.005 of gain.
  expect(samples.map(({ mapA, mapB }) => [...[...mapA, mapB[0], mapB[1]].map(inPixels), mapB[2]])).toEqual(
    expected.map((row) => row.map((value, index) => expect.closeTo(value, index < 6 ? 1 : 2))),
  );
});
