import { expect, it } from 'vitest';
import { DEFAULT_UI_STATE, normalizeUiStatePatch } from './uiState.ts';

it.each<[given: unknown, accepted: object]>([
  [null, {}],
  [[1], {}],
  [5, {}],
  [{ unknown: 1, thumbSize: '300', sortBy: 'colour', folderViewMode: 'list', activeFolder: 5 }, {}],
  [{ thumbSize: 1000 }, { thumbSize: 400 }],
  [{ thumbSize: 99.4 }, { thumbSize: 120 }],
  [{ thumbSize: 220.5 }, { thumbSize: 221 }],
  [{ thumbSize: Number.NaN }, {}],
  [{ filmstripThumbSize: 10 }, { filmstripThumbSize: 40 }],
  [{ initialPreviewZoomPercent: 0 }, { initialPreviewZoomPercent: 1 }],
  [{ initialPreviewZoom: 2.3 }, { initialPreviewZoom: 2.5, initialPreviewZoomMode: 'fixed' }],
  [{ initialPreviewZoom: 1.25 }, { initialPreviewZoom: 1.5, initialPreviewZoomMode: 'fixed' }],
  [
    { initialPreviewZoom: 7, initialPreviewZoomMode: 'slider' },
    { initialPreviewZoom: 5, initialPreviewZoomMode: 'slider' },
  ],
  [{ gridScrollOffsetRatio: 1 }, { gridScrollOffsetRatio: 0.999 }],
  [{ gridScrollOffsetRatio: -0.2 }, { gridScrollOffsetRatio: 0 }],
  [{ gridScrollOffsetRatio: 0.25 }, { gridScrollOffsetRatio: 0.25 }],
  [{ displayMemoryBudget: null }, { displayMemoryBudget: 'standard' }],
  [{ displayMemoryBudget: '64gb' }, { displayMemoryBudget: '64gb' }],
  [{ activeFolder: '' }, { activeFolder: null }],
  [{ expandedFolderPaths: ['a', '', 'a', 3, 'b'] }, { expandedFolderPaths: ['a', 'b'] }],
  [{ mediaStackExpandedIds: [] }, { mediaStackExpandedIds: [] }],
  [{ nikonBurstAutoGroupingEnabled: true }, { nikonBurstAutoStackingEnabled: true }],
  [
    { nikonBurstAutoGroupingEnabled: true, nikonBurstAutoStackingEnabled: false },
    { nikonBurstAutoStackingEnabled: false },
  ],
])('accepts from %j only what is valid', (given, accepted) => {
  expect(normalizeUiStatePatch(given)).toEqual(accepted);
});

it('has defaults that its own rules accept', () => {
  expect(normalizeUiStatePatch(DEFAULT_UI_STATE)).toEqual(DEFAULT_UI_STATE);
});
