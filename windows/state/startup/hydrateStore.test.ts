import { beforeEach, expect, it, vi } from 'vitest';
import { normalizeCustomTagSettings } from '../../../common/library/customTags.ts';
import { OWN_COLUMNS, RECORD_VALUES } from '../../../common/library/fileIndex.ts';
import type { FilesPart, OwnColumns, PersistedManifest } from '../../../common/library/packedManifest.ts';
import { packPaths } from '../../../common/library/packedPaths.ts';
import { resolveUiState } from '../../../common/settings/uiState.ts';
import { subscribeToLibraryEvents } from '../events/libraryEvents.ts';
import { subscribeToOtherWindows } from '../events/multiWindowSync.ts';
import { getFileStoreGeneration, useFileStore } from '../store/fileStore.ts';
import { exampleFile, exampleWindow } from '../testing/exampleWindow.ts';
import { hydrateStore, LibraryNotLoaded } from './hydrateStore.ts';

const [a, b] = ['/v/a.nef', '/v/b.mov'] as const;

const still = { extension: '.nef', codecType: 'NEF', mediaType: 'still' } as const;
const clip = { extension: '.mov', codecType: 'MOV', mediaType: 'movie' } as const;
const unknown = [null, null];

const manifest: PersistedManifest = {
  folders: ['/v'],
  indexMap: {},
  thumbPathMap: {},
  uiState: resolveUiState({ activeFolder: '/v', selectedFilePath: a, sortBy: 'date' }),
  ratings: packPaths([[a, 3]]),
  colorLabels: {},
  customTagSettings: normalizeCustomTagSettings(undefined),
  customTags: {},
  globalLut: null,
  fileLuts: {},
  mediaStacks: [],
  mediaAutoStackOverrides: [],
  editVariants: [],
};

const files: FilesPart = {
  directories: [{ path: '/v/', isOffline: false }],
  traits: [still, clip].map((file) => ({ file, index: null })),
  thumbnailFolder: '/thumbs/',
  withStrip: [],
  columns: {
    directory: [0, 0],
    traits: [0, 1],
    fileName: ['a.nef', 'b.mov'],
    fileSize: [1, 1],
    mtime: [1, 1],
    thumbnail: ['a_thumb.jpg', null],
    ...(Object.fromEntries([...OWN_COLUMNS, ...RECORD_VALUES].map((name) => [name, unknown])) as OwnColumns),
  },
};

const load = (part: FilesPart) => (takeFiles: (part: FilesPart) => void) => {
  takeFiles(part);
  return manifest;
};
const loadPersistedManifest = load(files);

const { getState, setState, getInitialState } = useFileStore;

/** A page that has just been loaded. */
function openPage(answers: Parameters<typeof exampleWindow>[0]) {
  setState({ ...getInitialState(), filePathIndex: new Map() });
  const page = exampleWindow(answers);
  subscribeToOtherWindows();
  subscribeToLibraryEvents();
  return page;
}

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

it('restores the library, then the filters, then the view of the last run', async () => {
  const { requests } = openPage({
    loadPersistedManifest,
    loadFilters: () => JSON.stringify({ fileNamePattern: 'a', aiClipPaths: [b] }),
  });

  await hydrateStore();

  expect(getState()).toMatchObject({
    currentFolders: ['/v'],
    activeFolder: '/v',
    sortBy: 'date',
    selectedFile: null,
    pendingSelectedFilePath: a,
    filters: { fileNamePattern: 'a', aiClipPaths: null },
  });
  expect(getState().acquisitionStatusMap.get(a)).toEqual({
    thumbnailReady: true,
    scrubStatus: 'notApplicable',
    scrubSourcePath: null,
  });
  expect(getState().acquisitionStatusMap.get(b)).toMatchObject({
    scrubStatus: 'missing',
    scrubSourcePath: b,
  });
  expect(requests.map(([name]) => name)).toEqual([
    'loadPersistedManifest',
    'loadFilters',
    'editParamsListPaths',
    'photoReviewListPaths',
    'gpxListPaths',
  ]);
});

it('loses nothing that is reported while the library is on its way', async () => {
  const { push } = openPage({
    loadPersistedManifest,
    loadFilters() {
      push('onRatingUpdated', { filePaths: [a], rating: 5 });
      push('onFilesRemovedBatch', [b]);
      push('onUiStatePatch', { sortBy: 'rating' });
      push('onFilesFoundBatch', [exampleFile('/v/new.nef')]);
      push('onScanComplete', { folderPaths: ['/v'], mode: 'delta' });
      return null;
    },
  });

  await hydrateStore();

  expect(getState().files.map(({ filePath }) => filePath)).toEqual([a, '/v/new.nef']);
  expect(getState().fileRatings.get(a)).toBe(5);
  expect(getState().sortBy).toBe('rating');
});

it.each([
  ['fails', () => Promise.reject(new Error('database disk image is malformed'))],
  ['is broken', load({ ...files, columns: { ...files.columns, mtime: [] } })],
])('never takes an empty store for a library whose load %s', async (_how, loadPersistedManifest) => {
  openPage({ loadPersistedManifest });
  await expect(hydrateStore()).rejects.toThrow(LibraryNotLoaded);
});

it('distinguishes a store from the one before it in the same page', async () => {
  const before = getFileStoreGeneration();
  vi.resetModules();
  const again = await import('../store/fileStore.ts');
  expect(again.getFileStoreGeneration()).toBe(before + 1);
});
