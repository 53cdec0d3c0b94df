import { beforeEach, expect, it, vi } from 'vitest';
import { exampleFile, exampleWindow } from '../exampleWindow.ts';
import { applyPersistedUiState } from '../interfaceState/persistedUiState.ts';
import { saveUiState } from '../interfaceState/saveUiState.ts';
import { useFileStore } from '../store/fileStore.ts';
import { followLibrary } from './followLibrary.ts';
import { followOtherWindows } from './followOtherWindows.ts';

const { getState, setState, getInitialState, subscribe } = useFileStore;
let { page, push, requests } = exampleWindow();

beforeEach(() => {
  vi.useFakeTimers();
  ({ page, push, requests } = exampleWindow());
  setState({ ...getInitialState(), filePathIndex: new Set() });
  const endings = [followOtherWindows(), followLibrary()];
  return () => {
    for (const end of endings) end();
    vi.useRealTimers();
  };
});

it('lists the files of many batches at once, and before others are removed', () => {
  const subscriber = vi.fn();
  const end = subscribe(subscriber);
  for (let number = 0; number < 50; number++) push('onFilesFoundBatch', [exampleFile(`/v/${number}.nef`)]);
  vi.advanceTimersByTime(200);
  expect(getState().files.length).toBe(50);
  expect(subscriber).toHaveBeenCalledOnce();
  end();

  push('onFilesFoundBatch', [exampleFile('/v/short-lived.nef')]);
  push('onFilesRemovedBatch', ['/v/short-lived.nef', '/v/0.nef']);
  vi.advanceTimersByTime(200);
  expect(getState().files.length).toBe(49);
});

it('notes the thumbnails of a moment together, and has their cards reload', () => {
  const reloaded: unknown[] = [];
  page.addEventListener('thumbnail-regenerated', (event) => reloaded.push((event as CustomEvent).detail));
  push('onThumbnailGenerated', { filePath: '/v/a.nef', success: true, thumbPath: '/t/a.jpg' });
  push('onThumbnailGenerated', { filePath: '/v/b.nef', success: true, thumbPath: '/t/b.jpg' });
  push('onThumbnailGenerated', { filePath: '/v/b.nef', success: false, thumbPath: null });
  vi.advanceTimersByTime(200);

  expect([...getState().thumbPathMap]).toEqual([['/v/a.nef', '/t/a.jpg']]);
  expect(getState().acquisitionStatusMap.get('/v/b.nef')?.thumbnailReady).toBe(false);
  expect(reloaded).toEqual([['/v/a.nef', '/v/b.nef', '/v/b.nef']]);
});

it('shows the record of the selected file as soon as it is read', () => {
  setState({ selectedFile: exampleFile('/v/a.nef'), metadataLoading: true });
  getState().markMetadataPending(['/v/a.nef', '/v/b.nef']);
  push('onMetadataLoaded', { filePath: '/v/a.nef', metadata: { codec: 'NEF' }, progress: 0.5 });
  push('onMetadataLoaded', { filePath: '/v/b.nef', metadata: null, progress: 0.9 });
  vi.advanceTimersByTime(100);
  expect(getState()).toMatchObject({
    selectedMetadata: { codec: 'NEF' },
    metadataLoading: false,
    metadataProgress: 0.9,
  });
  expect([...getState().metadataStatusMap]).toEqual([['/v/b.nef', 'noData']]);
});

it('follows the view of another window without sending it back, and saves only its own changes', () => {
  applyPersistedUiState({ sortBy: 'date', expandedFolderPaths: ['/v'] });
  push('onUiStatePatch', { showAfPoints: true, activeFolder: '__trash__', expandedFolderPaths: ['/w'] });
  expect(getState()).toMatchObject({ showAfPoints: true, activeFolder: null, expandedFolderPaths: ['/v'] });

  saveUiState();
  expect(requests).toEqual([]);

  getState().setInitialPreviewZoom(2.2);
  saveUiState();
  saveUiState();
  expect(requests).toEqual([['saveUiState', { initialPreviewZoom: 2, initialPreviewZoomMode: 'slider' }]]);
});

it("keeps what this window's own search has found when filters change elsewhere", () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  getState().setAiClipPaths(['/v/a.nef']);
  getState().setLutFilter(true);
  push('onFiltersUpdated', JSON.stringify({ fileNamePattern: 'b', codec: 7 }));
  push('onFiltersUpdated', 'no JSON');
  expect(getState().filters).toMatchObject({
    fileNamePattern: 'b',
    codec: [],
    lutApplied: false,
    aiClipPaths: ['/v/a.nef'],
  });
});
