import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useFileStore } from '../state/index.ts';
import { exampleFile, exampleWindow } from '../state/testing/exampleWindow.ts';
import { persistFilters } from './persistFilters.ts';
import { persistUiState } from './persistUiState.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('saves view settings once they rest, but the browse position and single decisions at once', () => {
  const { requests } = exampleWindow({ saveUiState: () => undefined });
  const end = persistUiState();
  requests.length = 0;

  const store = useFileStore.getState();
  store.setThumbSize(300);
  store.toggleFolderPanel();
  expect(requests).toEqual([]);
  vi.advanceTimersByTime(500);
  expect(requests.splice(0)).toEqual([['saveUiState', { thumbSize: 300, showFolderPanel: false }]]);

  store.setActiveFolder('/a');
  store.setSelectedFile(exampleFile('/a/b'));
  store.setSortBy('date');
  store.setFilterBarExpanded(true);
  store.setMultiWindowEnabled(true);
  expect(requests).toEqual([
    ['saveUiState', { activeFolder: '/a' }],
    ['saveUiState', { selectedFilePath: '/a/b' }],
    ['saveUiState', { sortBy: 'date' }],
    ['saveUiState', { filterBarExpanded: true }],
    ['saveUiState', { multiWindowEnabled: true }],
  ]);
  vi.advanceTimersByTime(500);
  expect(requests).toHaveLength(5);
  end();
});

it('saves filters once they rest, but neither what is saved already nor what another window has saved', () => {
  const { requests, push } = exampleWindow({ saveFilters: () => undefined });
  const end = persistFilters();
  const { setFileNamePattern } = useFileStore.getState();
  const savedPatterns = () =>
    requests.splice(0).map(([, filters]) => JSON.parse(String(filters)).fileNamePattern);

  setFileNamePattern('wed');
  setFileNamePattern('wedding');
  vi.advanceTimersByTime(500);
  expect(savedPatterns()).toEqual(['wedding']);

  setFileNamePattern('x');
  setFileNamePattern('wedding');
  vi.advanceTimersByTime(500);
  setFileNamePattern('from the other window');
  push('onFiltersUpdated', '{}');
  vi.advanceTimersByTime(500);
  expect(savedPatterns()).toEqual([]);
  end();
});
