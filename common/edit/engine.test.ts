/*
 * Checks which engine develops a file and what is stored of that choice, then the options and the
 * label for Apple RAW. Each row of the large table feeds one choice and one context to both engine
 * functions, because the stored value may differ from the engine in force. That happens when this
 * machine lacks the chosen engine, or when a RAW file falls back to its preview without anyone
 * having asked for it.
 */
import { expect, it } from 'vitest';
import { DEFAULT_RAW_SETTINGS, type RawSettings } from '../decoding/rawSettings.ts';
import { buildAppleRawDecodeOptionsFromUi, formatAppleRawEngineLabel } from './appleRaw.ts';
import { editOfRecords } from './edit.ts';
import {
  type EditEngine,
  type EngineChoice,
  type EngineOffers,
  engineChoiceToStore,
  resolveEditMode,
} from './engine.ts';

const ALL: EngineOffers = { nikonSdk: true, appleRaw: true, nativeHeif: true };
const NONE: EngineOffers = { nikonSdk: false, appleRaw: false, nativeHeif: false };
const SDK = { ...NONE, nikonSdk: true };
const named = (engine: EditEngine | null) => ({ engine, enginePinned: false });
const pinned = (engine: EditEngine) => ({ engine, enginePinned: true });
/**
 * A width of 0.65 counts as reframed by the camera, which forces developing and overrules a pinned
 * JPEG; 0.98 is only a narrow border and does neither.
 */
const shotAs = (w: number) => ({ ...named('jpg'), sourceCropRect: { x: 0, y: 0, w, h: 0.98 } });

// For a NEF, an unpinned 'jpg' gives way to the default engine, while a pinned one holds. 'libraw'
// is stored as pinned because it differs from the default 'nikon-sdk'. Without the SDK, a choice
// of 'nikon-sdk' runs as 'libraw' even if the user's default is an available 'apple-raw', and it
// is stored unchanged for a machine that has the SDK.
it.each<
  [string, EngineChoice, EngineOffers, Partial<RawSettings>, inForce: EditEngine, stored: EngineChoice]
>([
  ['a.jpg', named('libraw'), ALL, {}, 'jpg', named('jpg')],
  ['a.HEIC', named('libraw'), ALL, { developModeEnabled: false }, 'heif-native', named('heif-native')],
  ['a.hif', named(null), NONE, {}, 'jpg', named(null)],
  ['a.nef', named(null), ALL, { developModeEnabled: false }, 'jpg', named(null)],
  ['a.NRW', named(null), ALL, {}, 'nikon-sdk', named('nikon-sdk')],
  ['a.nef', named(null), ALL, { nikonDefaultEngine: 'apple-raw' }, 'apple-raw', named('apple-raw')],
  ['a.nef', named(null), SDK, { nikonDefaultEngine: 'apple-raw' }, 'nikon-sdk', named('nikon-sdk')],
  ['a.nef', named(null), NONE, { nikonDefaultEngine: 'apple-raw' }, 'libraw', named('libraw')],
  ['a.nef', named(null), NONE, {}, 'libraw', named('libraw')],
  ['a.nef', named('jpg'), ALL, {}, 'nikon-sdk', named('nikon-sdk')],
  ['a.nef', pinned('jpg'), ALL, {}, 'jpg', pinned('jpg')],
  ['a.nef', named('libraw'), ALL, {}, 'libraw', pinned('libraw')],
  ['a.nef', named('nikon-sdk'), NONE, {}, 'libraw', named('nikon-sdk')],
  [
    'a.nef',
    pinned('nikon-sdk'),
    { ...ALL, nikonSdk: false },
    { nikonDefaultEngine: 'apple-raw' },
    'libraw',
    pinned('nikon-sdk'),
  ],
  ['a.arw', named('nikon-sdk'), ALL, {}, 'libraw', named('libraw')],
  ['a.arw', pinned('apple-raw'), ALL, {}, 'apple-raw', pinned('apple-raw')],
  ['a.arw', pinned('apple-raw'), NONE, {}, 'libraw', pinned('apple-raw')],
  ['a.dng', shotAs(0.65), NONE, { developModeEnabled: false }, 'libraw', named('libraw')],
  ['a.dng', { ...shotAs(0.65), ...pinned('jpg') }, NONE, {}, 'libraw', named('libraw')],
  ['a.dng', shotAs(0.98), NONE, { developModeEnabled: false }, 'jpg', named(null)],
])('%s with %j where %j is offered', (sourcePath, choice, offers, settings, inForce, stored) => {
  // Rows with empty settings rely on the defaults: developing switched on and 'nikon-sdk' for
  // Nikon files.
  const context = { sourcePath, offers, rawSettings: { ...DEFAULT_RAW_SETTINGS, ...settings } };
  expect(resolveEditMode(choice, context)).toBe(inForce);
  expect(engineChoiceToStore(choice, context)).toEqual(stored);
});

it('leaves Apple RAW its own choice for amounts at their defaults, but not for noise reduction', () => {
  // Covers rounding and bad input: 50.5 becomes 0.51, -3 ends as null like an amount that is
  // missing, 250 stops at 2, and a text in place of a boolean gives true.
  const appleRawFilters = {
    sharpness: 50.5,
    detail: 50,
    moire: -3,
    boostShadow: 250,
    gamutMappingEnabled: 'no',
  };
  expect(
    buildAppleRawDecodeOptionsFromUi(
      editOfRecords(null, { appleRawFilters, appleRawColorNoiseReduction: 33.6 }),
    ),
  ).toEqual({
    luminanceNoiseReductionAmount: 0,
    colorNoiseReductionAmount: 0.34,
    sharpnessAmount: 0.51,
    contrastAmount: null,
    detailAmount: 1.5,
    moireReductionAmount: null,
    localToneMapAmount: null,
    boostAmount: null,
    boostShadowAmount: 2,
    gamutMappingEnabled: true,
    lensCorrectionEnabled: true,
  });
});

// Only the major number counts, so 9.1 reads as RAW9; a version that doesn't start with a number
// adds nothing to the name.
it.each([
  ['9.1', 'CIRAWFilter · RAW9'],
  ['8', 'CIRAWFilter · RAW8 Fallback'],
  ['v9', 'CIRAWFilter'],
])('names the Apple RAW decoder %s', (selectedDecoderVersion, label) => {
  expect(formatAppleRawEngineLabel({ selectedDecoderVersion, supportedDecoderVersions: [] })).toBe(label);
});
