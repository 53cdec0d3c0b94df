/*
 * Pushes events of the main process and of other windows into an example window, and checks what
 * the file store makes of them. Many events are collected for a moment before the store changes,
 * so the tests use fake timers and advance the clock before they look. Each test starts with the
 * store's initial state and a new window, on which both subscriptions are begun; they end after
 * it. Tests that need their own answers from the main process make another window and subscribe
 * again.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { ScanMode } from '../../../common/library/scan.ts';
import { startScan } from '../scans.ts';
import { useFileStore } from '../store/fileStore.ts';
import { exampleFile, exampleWindow } from '../testing/exampleWindow.ts';
import { applyPersistedUiState } from '../uiState/persistedUiState.ts';
import { saveUiState } from '../uiState/saveUiState.ts';
import { holdMetadataWhileScrolling, subscribeToLibraryEvents } from './libraryEvents.ts';
import { subscribeToOtherWindows } from './multiWindowSync.ts';

const { getState, setState, getInitialState, subscribe } = useFileStore;
let { page, push, requests } = exampleWindow();

beforeEach(() => {
  vi.useFakeTimers();
  ({ page, push, requests } = exampleWindow());
  // `getInitialState` answers the same object each time, so its map would be shared by all tests;
  // each gets a new one.
  setState({ ...getInitialState(), filePathIndex: new Map() });
  const endings = [subscribeToOtherWindows(), subscribeToLibraryEvents()];
  return () => {
    for (const end of endings) end();
    vi.useRealTimers();
  };
});

it('lists the files of many batches at once, and before others are removed', () => {
  const subscriber = vi.fn();
  const end = subscribe(subscriber);
  // Fifty batches of one file each: the subscriber must still be called only once.
  for (let number = 0; number < 50; number++) push('onFilesFoundBatch', [exampleFile(`/v/${number}.nef`)]);
  vi.advanceTimersByTime(200);
  expect(getState().files.length).toBe(50);
  expect(subscriber).toHaveBeenCalledOnce();
  end();

  push('onFilesFoundBatch', [exampleFile('/v/short-lived.nef')]);
  // Comes before the wait of the batch above is over. That batch has to be listed first, or the
  // removal would miss its file and the file would appear afterwards: 50 + 1 - 2 = 49.
  push('onFilesRemovedBatch', ['/v/short-lived.nef', '/v/0.nef']);
  vi.advanceTimersByTime(200);
  expect(getState().files.length).toBe(49);
});

it.each<[what: string, report: (filePath: string) => void]>([
  [
    "files that can't be read",
    (filePath) => push('onMetadataLoaded', { filePath, metadata: null, progress: 0 }),
  ],
  ['edited files', (filePath) => push('onEditParamsUpdated', { filePath, deleted: false })],
])('changes once for many %s', (_what, report) => {
  const subscriber = vi.fn();
  const end = subscribe(subscriber);
  // Each report names another file, so it is the wait that joins them, not a repeated path.
  for (let number = 0; number < 50; number++) report(`/v/${number}.nef`);
  vi.advanceTimersByTime(200);
  expect(subscriber).toHaveBeenCalledOnce();
  end();
});

it('applies a report about a path to the file that was there then', () => {
  getState().addEditedFilePath('/v/May/a.nef');
  // Still waiting when the folder is renamed. It concerns the file that was at this path before;
  // applied after the rename, it would take the mark from the file that has just moved there.
  push('onEditParamsUpdated', { filePath: '/v/Inbox/a.nef', deleted: true });
  push('onFolderPathUpdated', { oldPath: '/v/May', newPath: '/v/Inbox' });
  vi.advanceTimersByTime(200);
  expect([...getState().editedFilePaths]).toEqual(['/v/Inbox/a.nef']);
});

it('is scanning until all scans that it has begun are complete', () => {
  startScan(['/a'], 'full');
  startScan(['/a', '/b'], 'delta');
  startScan(['/a'], 'delta');
  // Reads the store right after the push, without advancing the clock: the end of a scan takes
  // effect at once.
  const isScanningAfter = (mode: ScanMode, ...folderPaths: string[]) => {
    push('onScanComplete', { folderPaths, mode });
    return getState().isScanning;
  };
  // Three scans are open. A completion ends one with the same mode and the same folders: the full
  // scan goes first, then the delta of `/a`. A delta of `/b` alone matches none, so the one of
  // `/a` and `/b` stays open until both are named.
  expect(isScanningAfter('full', '/a')).toBe(true);
  expect(isScanningAfter('delta', '/a')).toBe(true);
  expect(isScanningAfter('delta', '/b'), "another window's").toBe(true);
  expect(isScanningAfter('delta', '/a', '/b')).toBe(false);

  startScan(['/a'], 'full');
  // Without folders, a completion ends even a scan of the other mode.
  expect(isScanningAfter('delta'), 'one that stands for all').toBe(false);
});

it('finds out which files have positions after a scan, and keeps what changes meanwhile', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  setState({ gpxFilePaths: new Set(['/v/gone.nef', '/v/bare.nef']) });
  const { push } = exampleWindow({
    gpxListPaths() {
      // Both changes happen while the list is being requested, and both outweigh it: `bare` stays
      // removed though it is listed, and `located` stays though it is not. For the rest the list
      // decides: `gone` goes, `restored` comes.
      getState().removeGpxFilePath('/v/bare.nef');
      getState().addGpxFilePath('/v/located.nef');
      return ['/v/bare.nef', '/v/restored.nef'];
    },
  });
  // The subscription from `beforeEach` belongs to the earlier window and would not hear this
  // `push`.
  const end = subscribeToLibraryEvents();
  push('onScanComplete', { folderPaths: ['/v'], mode: 'delta' });
  // `vi.waitFor` advances the fake clock by itself between its tries.
  await vi.waitFor(() => expect([...getState().gpxFilePaths]).toEqual(['/v/located.nef', '/v/restored.nef']));
  end();
});

it('notes the thumbnails of a moment together, and has their cards reload', () => {
  const reloaded: unknown[] = [];
  page.addEventListener('thumbnail-regenerated', (event) => reloaded.push((event as CustomEvent).detail));
  push('onThumbnailGenerated', {
    filePath: '/v/a.nef',
    success: true,
    thumbPath: '/t/a.jpg',
    preRotated: true,
  });
  push('onThumbnailGenerated', {
    filePath: '/v/b.nef',
    success: true,
    thumbPath: '/t/b.jpg',
    preRotated: true,
  });
  // The later report about a file wins: `b` loses the path it was given a moment before.
  push('onThumbnailGenerated', { filePath: '/v/b.nef', success: false, thumbPath: null, preRotated: true });
  vi.advanceTimersByTime(200);

  expect([...getState().thumbPathMap]).toEqual([['/v/a.nef', '/t/a.jpg']]);
  expect(getState().acquisitionStatusMap.get('/v/b.nef')?.thumbnailReady).toBe(false);
  // One event carries all paths in the order of their reports, and `b` twice, as it was reported
  // twice.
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
  // A file whose record was read leaves the map; one that has none is noted as `noData`.
  expect([...getState().metadataStatusMap]).toEqual([['/v/b.nef', 'noData']]);
});

it('follows the view of another window without sending it back, and saves only its own changes', () => {
  applyPersistedUiState({ sortBy: 'date', expandedFolderPaths: ['/v'] });
  // Not all of the patch is taken over: the trash folder is not opened here, and the expanded
  // folders stay this window's own.
  push('onUiStatePatch', { showAfPoints: true, activeFolder: '__trash__', expandedFolderPaths: ['/w'] });
  expect(getState()).toMatchObject({ showAfPoints: true, activeFolder: null, expandedFolderPaths: ['/v'] });

  saveUiState();
  // Neither the restored state nor the patch is a change made here, so there is nothing to save.
  expect(requests).toEqual([]);

  getState().setInitialPreviewZoom(2.2);
  saveUiState();
  saveUiState();
  // Only the changed values are sent, with 2.2 stored as 2. The second save finds nothing new and
  // sends nothing.
  expect(requests).toEqual([['saveUiState', { initialPreviewZoom: 2, initialPreviewZoomMode: 'slider' }]]);
});

it("keeps what this window's own search has found when filters change elsewhere", () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  getState().setAiClipPaths(['/v/a.nef']);
  getState().setLutFilter(true);
  // The message replaces the filters, so `lutApplied`, which it lacks, is reset. A codec of the
  // wrong type becomes an empty list. Only the search result of this window is kept.
  push('onFiltersUpdated', JSON.stringify({ fileNamePattern: 'b', codec: 7 }));
  // Text that can't be parsed leaves the filters from the message before as they are.
  push('onFiltersUpdated', 'no JSON');
  expect(getState().filters).toMatchObject({
    fileNamePattern: 'b',
    codec: [],
    lutApplied: false,
    aiClipPaths: ['/v/a.nef'],
  });
});

it('reports a retry as recovered when it ends, not when an earlier scan of its folder does', () => {
  startScan(['/v/Card', '/v/Disk'], 'delta');
  getState().addPendingRecovery('/v/Card');
  // The retry. Only its own end, a full scan of this folder, may report the recovery.
  startScan(['/v/Card'], 'full');

  push('onScanComplete', { folderPaths: ['/v/Card', '/v/Disk'], mode: 'delta' });
  // Names the right folder but not the mode of the retry, so it doesn't count either.
  push('onScanComplete', { folderPaths: ['/v/Card'], mode: 'delta' });
  expect(getState().recoveryMessage).toBeNull();
  push('onScanComplete', { folderPaths: ['/v/Card'], mode: 'full' });
  expect(getState().recoveryMessage).toContain('Card');
});

it('is reminded of unreadable folders only where their warning was still open', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Stands for a warning that was still open; `/v/Closed` has no such entry, so its reminder is
  // dropped.
  getState().addPendingRecovery('/v/Open');
  for (const folderPath of ['/v/Open', '/v/Closed'])
    push('onScanWarning', {
      folderPath,
      phase: 'delta',
      issueCount: 1,
      deletedFilesSkipped: false,
      samplePaths: [],
      message: '',
      isReminder: true,
    });
  expect(getState().scanWarnings).toMatchObject([{ folderPath: '/v/Open' }]);
  // No retry was begun here, so the end of this scan is not reported as a recovery.
  push('onScanComplete', { folderPaths: ['/v/Open'], mode: 'delta' });
  expect(getState().recoveryMessage).toBeNull();
});

it('holds metadata back while the user scrolls, but not for ever', () => {
  const report = (filePath: string) => push('onMetadataLoaded', { filePath, metadata: {}, progress: 0 });
  const scrollFor = (ms: number) => {
    // Scrolls in steps of 20 ms, each of which renews the hold: 1000 ms make 50 calls.
    for (let elapsed = 0; elapsed < ms; elapsed += 20) {
      holdMetadataWhileScrolling();
      vi.advanceTimersByTime(20);
    }
  };
  report('/v/a.nef');
  scrollFor(1000);
  expect(getState().fileMetadataMap.size).toBe(0);
  // The user has not paused, yet after 4000 ms in all the record has been let through: renewing
  // the hold can't put it off without limit.
  scrollFor(3000);
  expect(getState().fileMetadataMap.size).toBe(1);
  report('/v/b.nef');
  // Once the scrolling has stopped, the usual short wait is enough again.
  vi.advanceTimersByTime(200);
  expect(getState().fileMetadataMap.size).toBe(2);
});
