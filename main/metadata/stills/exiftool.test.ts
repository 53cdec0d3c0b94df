/*
 * Compares what `readStillMetadata` finds in the sample stills with what the exiftool program
 * prints for the same files. exiftool runs twice over all of them, once for texts and once with
 * `-n` for plain numbers, before the first comparison; each test then only looks up its file in
 * the two maps. `MEMBERS` brings the answers into the form of our own fields, and the members that
 * differ must be exactly those in `DIFFERENCES`. A field without an entry in `MEMBERS` is not
 * compared.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { globSync } from 'node:fs';
import path from 'node:path';
import { inspect, isDeepStrictEqual } from 'node:util';
import { describe, expect, it } from 'vitest';
import { STILL_RAW_EXTENSIONS } from '../../../common/library/mediaKinds.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { withSlashes } from '../../../common/testing/platforms.ts';
import { sampleMedia } from '../../../common/testing/sampleMedia.ts';
import { readStillMetadata } from './index.ts';

const samples = sampleMedia();
const kinds = ['.jpg', '.png', '.heic', '.heif', '.hif', ...STILL_RAW_EXTENSIONS];
/**
 * An array in a template becomes text joined by commas, which is just what the braces of a glob
 * need: `*{.jpg,.png,...}`. The paths get forward slashes because they later serve as keys that
 * must equal exiftool's `SourceFile`.
 */
const stills = globSync(`{raw,jpeg,heif,gpx}/*{${kinds}}`, { cwd: samples }).map(withSlashes).sort();
/**
 * `spawnSync` doesn't throw when the program is missing but returns a status of null, so a
 * computer without exiftool skips the comparison.
 */
const canCompare = stills.length > 0 && spawnSync('exiftool', ['-ver']).status === 0;

/** What exiftool says of a file: the first of the tags that has a value, as text or as a number. */
interface Answers {
  text(...tags: string[]): string | null;
  number(tag: string): number | null;
}

/** The same tag of each maker. */
const ofMakers = (tag: string) =>
  ['Nikon', 'Canon', 'Sony', 'FujiFilm', 'Panasonic', 'Olympus', 'Pentax'].map((maker) => `${maker}:${tag}`);

const MEMBERS: { [Member in keyof FileMetadata]?: (say: Answers) => unknown } = {
  resolution: (say) => say.text('Composite:ImageSize'),
  hevcProfile: (say) => say.text('QuickTime:GeneralProfileIDC'),
  chromaSubsampling: (say) => say.text('QuickTime:ChromaFormat'),
  bitDepthLuma: (say) => say.text('QuickTime:BitDepthLuma'),
  // In the colours of HEIF pictures both use names of their own.
  colorTransfer: (say) =>
    ({ 1: 'BT.709', 13: 'sRGB', 16: 'PQ (SMPTE ST 2084)' })[
      say.number('QuickTime:TransferCharacteristics') ?? 0
    ],
  cameraMake: (say) => say.text('IFD0:Make'),
  cameraModel: (say) => say.text('IFD0:Model'),
  // "Firmware Version 1.1.0" becomes "1.1.0", and a text without that beginning stays as it is.
  firmware: (say) =>
    say.text('Canon:CanonFirmwareVersion', 'IFD0:Software')?.replace(/^Firmware (Version )?/, ''),
  serialNumber: (say) => say.text(...ofMakers('SerialNumber'), 'ExifIFD:SerialNumber'),
  lensMake: (say) => say.text('ExifIFD:LensMake'),
  // The range of the fallback loses its ".0" and its spaces, so that the example below becomes
  // "17-85mm".
  lensModel: (say) =>
    say.text('ExifIFD:LensModel', ...ofMakers('LensModel'), 'Composite:LensSpec', 'Sony:LensSpec') ??
    // "17.0 - 85.0 mm"
    say.text('Composite:Lens')?.replace(/\.0| /g, '') ??
    say.text('XMP-aux:Lens'),
  lensSerialNumber: (say) => say.text('ExifIFD:LensSerialNumber', 'Olympus:LensSerialNumber'),
  // Only the two colons of the date become dashes: "2024:03:05 14:07:09" with the fraction "50"
  // gives "2024-03-05 14:07:09.50". The fraction stays text, as a number would lose its zeros.
  creationTime: (say) => {
    const time = say.text('ExifIFD:DateTimeOriginal', 'IFD0:ModifyDate')?.replace(/^(\d+):(\d+):/, '$1-$2-');
    const fraction = say.text('ExifIFD:SubSecTimeOriginal', 'ExifIFD:SubSecTime');
    return time && fraction ? `${time}.${fraction}` : time;
  },
  captureZone: (say) => say.text('ExifIFD:OffsetTimeOriginal'),
  latitude: (say) => say.number('Composite:GPSLatitude'),
  longitude: (say) => say.number('Composite:GPSLongitude'),
  iso: (say) => say.text('ExifIFD:RecommendedExposureIndex', 'ExifIFD:ISO'),
  aperture: (say) => withUnit('f/', say.number('ExifIFD:FNumber'), ''),
  // Only a plain number gets the unit: "2" becomes "2s", while "1/250" has a slash and stays
  // unchanged.
  exposureTime: (say) => say.text('ExifIFD:ExposureTime')?.replace(/^[\d.]+$/, '$&s'),
  focalLength: (say) => withUnit('', say.number('ExifIFD:FocalLength'), ' mm'),
  focalLength35mm: (say) => withUnit('', say.number('ExifIFD:FocalLengthIn35mmFormat'), ' mm'),
  // A picture without the tag counts as upright, which is 1.
  orientation: (say) => say.number('IFD0:Orientation') ?? 1,
  whiteBalance: (say) =>
    say.text(...ofMakers('WhiteBalance'), 'Olympus:WhiteBalance2', 'ExifIFD:WhiteBalance'),
  focusMode: (say) =>
    say
      .text(...ofMakers('FocusMode'))
      ?.replace(/;.*| \(\d\)$/, '')
      // What later versions of exiftool call it.
      .replace('One-shot AF (Live View)', 'AF + MF'),
  focusDistance: (say) =>
    say.text('Nikon:FocusDistance', 'Canon:FocusDistanceUpper', 'Olympus:FocusDistance'),
  focusPosition: (say) => say.text('Nikon:FocusPosition'),
  lensPositionAbsolute: (say) => say.number('Nikon:LensPositionAbsolute'),
  profile: (say) =>
    say.text('Nikon:PictureControlName', 'Canon:PictureStyle', 'Sony:CreativeStyle', 'Pentax:ImageTone') ??
    say
      .text('FujiFilm:FilmMode', 'Panasonic:PhotoStyle', 'Panasonic:FilmMode', 'Olympus:PictureMode')
      ?.replace(/;.*/, ''),
  shutterCount: (say) => say.number('Nikon:ShutterCount'),
  fileNumber: (say) => say.number('Nikon:FileNumber'),
  // `||` instead of `??`, so that a group of 0 counts as no group.
  burstGroupId: (say) => say.number('Nikon:BurstGroupID') || null,
  autoDistortionControl: (say) => say.text('Nikon:AutoDistortionControl'),
  vignetteControl: (say) =>
    say.text(
      'Nikon:VignetteControl',
      'Canon:PeripheralLightingSetting',
      'Sony:VignettingCorrection',
      'Pentax:PeripheralIlluminationCorr',
    ),
  digitalLensOptimizer: (say) => say.text('Canon:DigitalLensOptimizerSetting'),
  fujiDynamicRange: (say) => say.text('FujiFilm:DynamicRange'),
  fujiDynamicRangeSetting: (say) => say.text('FujiFilm:DynamicRangeSetting'),
  fujiAutoDynamicRange: (say) => say.text('FujiFilm:AutoDynamicRange'),
};

/**
 * Converting the rounded text back to a number drops trailing zeros: 50 gives "50 mm" and not
 * "50.0 mm". Null and 0 both give null.
 */
const withUnit = (before: string, value: number | null, after: string) =>
  value ? `${before}${Number(value.toFixed(1))}${after}` : null;

/** Where the two differ, and why. */
const DIFFERENCES: Record<string, string[]> = {
  // The size of the picture, not of the sensor data around it.
  'raw/leica-q2.dng': ["resolution: '1184x784', not '1200x800'"],
  // exiftool believes a tag of the former maker.
  'raw/sony-a330.arw': ["resolution: '1500x1000', not '3872x2592'"],
  // The highest number of the tag stands for any beyond it; the maker note has the true one.
  'raw/nikon-z9-high-efficiency.nef': ["iso: '102400', not '65535'"],
  // Cut off behind the maker note, which exiftool then leaves alone.
  'raw/sony-a7iii-header.arw': [
    "resolution: '6000x4000', not null",
    "whiteBalance: 'Auto', not null",
    "focusMode: 'Manual', not null",
    "profile: 'Standard', not null",
    "vignetteControl: 'Auto', not null",
  ],
};

/**
 * One run for all files saves starting the program for each. `-G1` puts the group before each
 * name, as in "IFD0:Make", which the keys in `MEMBERS` rely on. The raised `maxBuffer` of 64 MiB
 * is needed because `execFileSync` throws when the output is longer than its limit.
 */
function ask(...options: string[]): Map<string, Record<string, unknown>> {
  const output = execFileSync('exiftool', ['-q', '-j', '-G1', '-a', '-s', '-u', ...options, ...stills], {
    cwd: samples,
    maxBuffer: 2 ** 26,
  });
  const answers: Record<string, unknown>[] = JSON.parse(output.toString());
  return new Map(answers.map((answer) => [String(answer.SourceFile), answer]));
}

describe.skipIf(!canCompare)('the same as exiftool (skipped without it or without ../shared/media)', () => {
  // The body of a skipped `describe` still runs to collect its tests, so without this second check
  // exiftool would be started even where it is missing.
  const texts = canCompare ? ask() : new Map();
  const numbers = canCompare ? ask('-n') : new Map();

  it.each(stills)('%s', async (still) => {
    const say: Answers = {
      // Fillers such as "n/a" or dashes count as no value, so the next tag in the list gets its
      // turn.
      text: (...tags) =>
        tags.map((tag) => String(texts.get(still)?.[tag] ?? '').trim()).find(hasValue) ?? null,
      number: (tag) => numberOrNull(numbers.get(still)?.[tag]),
    };
    // A file that can't be read gives an empty map, and its members then show up as differences
    // instead of an exception.
    const found = new Map(
      Object.entries((await readStillMetadata(path.join(samples, still)))?.metadata ?? {}),
    );
    const differing = Object.entries(MEMBERS).flatMap(([member, expected]) => {
      // Only exiftool's side turns undefined into null. A member that is absent from our metadata
      // stays undefined, which is not strictly equal to null, so the reader has to state null
      // itself.
      const [ours, theirs] = [rounded(found.get(member)), rounded(expected(say) ?? null)];
      return isDeepStrictEqual(ours, theirs) ? [] : [`${member}: ${inspect(ours)}, not ${inspect(theirs)}`];
    });
    // The order counts too: it is that of `MEMBERS`. A listed difference that no longer occurs
    // fails the test just as a new one does.
    expect(differing).toEqual(DIFFERENCES[still] ?? []);
  });
});

/** Not filled with dashes or zeros; but a fraction of a second may be "00". */
const hasValue = (text: string) => !/^(-+|0{3,}|n\/a|none|unknown.*)?$/i.test(text);

/**
 * A tag with the value 0 stays 0; only a missing one gives null.
 */
const numberOrNull = (value: unknown) => (value === undefined ? null : Number(value));

/** exiftool writes 15 digits. */
const rounded = (value: unknown) => (typeof value === 'number' ? Number(value.toFixed(9)) : value);
