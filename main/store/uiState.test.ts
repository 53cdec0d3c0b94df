/*
 * Checks how the UI state is put together from one JSON record and the older settings, one per
 * key, and how it is stored back as both. The tests plant raw texts with `setSetting`, then read
 * or write through the UI state functions and compare with the defaults. Reading can itself store
 * something, so some tests look at the table as well.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { DEFAULT_UI_STATE } from '../../common/settings/uiState.ts';
import { openLibrary } from './open.ts';
import { getSetting, setSetting } from './settings.ts';
import { withTemporaryUserData } from './testing/temporaryLibrary.ts';
import { readUiStateSettings, writeUiStateSettings } from './uiState.ts';
import { getOrganizeDb } from './upkeep.ts';

withTemporaryUserData();
beforeEach(openLibrary);

/**
 * None of the keys left out belongs to the UI state, so what remains was stored by reading or
 * writing that state.
 */
const settings = () =>
  getOrganizeDb()
    .prepare(
      "SELECT key, value FROM settings WHERE key NOT IN ('reader_version', 'userDataFolder', 'filesAreNamedByPath', 'sidecarsAreUnlisted', 'missingPhotosAreNoted')",
    )
    .raw()
    .all();
const DEFAULTS = JSON.stringify(DEFAULT_UI_STATE);

describe('reads', () => {
  // `differing` names only what departs from the defaults. A record counts as reset when at least
  // two of four telltale fields are at their defaults while their own settings say otherwise:
  // `showAfPoints` and `sortBy` make two, so `thumbSize` is restored with them. With `sortBy`
  // alone the record stands.
  it.each<[what: string, stored: Record<string, string>, differing: object]>([
    [
      'the older settings when there is no record',
      { sortBy: 'date', thumbSize: '1000' },
      { sortBy: 'date', thumbSize: 400 },
    ],
    ['a damaged record as none', { uiStateV3: '{', sortOrder: 'desc' }, { sortOrder: 'desc' }],
    [
      'the former name of stacking',
      { nikonBurstAutoGroupingEnabled: 'true' },
      { nikonBurstAutoStackingEnabled: true },
    ],
    [
      'a record that was reset, repaired',
      { uiStateV3: DEFAULTS, showAfPoints: 'true', sortBy: 'date', thumbSize: '300', uiAppearance: 'dark' },
      { showAfPoints: true, sortBy: 'date', thumbSize: 300 },
    ],
    ['a record at its defaults as it is', { uiStateV3: DEFAULTS, sortBy: 'date', thumbSize: '300' }, {}],
    [
      'the record before the older settings',
      { uiStateV3: '{"sortBy":"date"}', sortBy: 'rating', showAfPoints: 'true' },
      { sortBy: 'date' },
    ],
    [
      'the zoom mode that was chosen, not the one that a lone zoom stands for',
      {
        uiStateV3: DEFAULTS,
        showAfPoints: 'true',
        sortBy: 'date',
        initialPreviewZoom: '2',
        initialPreviewZoomMode: 'slider',
      },
      { showAfPoints: true, sortBy: 'date', initialPreviewZoom: 2 },
    ],
  ])('%s', (_what, stored, differing) => {
    for (const [key, value] of Object.entries(stored)) setSetting(key, value);
    expect(readUiStateSettings()).toEqual({ ...DEFAULT_UI_STATE, ...differing });
    // The first read may have stored a new or repaired record; the second must get the same state
    // from it.
    expect(readUiStateSettings()).toEqual({ ...DEFAULT_UI_STATE, ...differing });
  });
});

it('writes nothing until there is something to store', () => {
  expect(readUiStateSettings()).toEqual(DEFAULT_UI_STATE);
  expect(settings()).toEqual([]);
});

it('stores the whole record and mirrors it for earlier versions', () => {
  writeUiStateSettings({ showAfPoints: true, sortBy: 'date' });
  writeUiStateSettings({ showAfPoints: false, initialPreviewZoom: 1.5 });
  expect(JSON.parse(getSetting('uiStateV3') ?? '')).toEqual(readUiStateSettings());
  expect(readUiStateSettings()).toMatchObject({ showAfPoints: false, sortBy: 'date' });
  // Each value is mirrored as text, and one that is null becomes the empty text.
  expect(['showAfPoints', 'initialPreviewZoom', 'activeFolder', 'sortBy'].map(getSetting)).toEqual([
    'false',
    '1.5',
    '',
    'date',
  ]);
  // The record itself and its 27 mirrored fields.
  expect(settings()).toHaveLength(28);
});

it('keeps what a newer version has stored in the record', () => {
  setSetting('uiStateV3', '{"sortBy":"date","later":{"chosen":true}}');
  writeUiStateSettings({ thumbSize: 300 });
  // `later` is no key of the known state, so it is carried over from the stored record when that
  // is rewritten.
  expect(JSON.parse(getSetting('uiStateV3') ?? '')).toMatchObject({
    sortBy: 'date',
    thumbSize: 300,
    later: { chosen: true },
  });
});
