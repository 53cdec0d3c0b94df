import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { ScanWarning } from '../../../common/library/scan.ts';
import { PathMap } from '../pathMap.ts';
import { exampleFile, exampleWindow } from '../testing/exampleWindow.ts';
import { useFileStore } from './fileStore.ts';

const { getState, setState, getInitialState, subscribe } = useFileStore;
const list = (...paths: string[]) => getState().addFiles(paths.map((path) => exampleFile(path)));
const listed = () => getState().files.map(({ filePath }) => filePath);

beforeEach(() => {
  exampleWindow();
  setState({ ...getInitialState(), filePathIndex: new Map() });
});

it('takes each file once, and calls nobody when all are known', () => {
  list('/v/a.nef', '/v/b.nef', '/v/a.nef');
  const before = getState();
  const subscriber = vi.fn();
  const end = subscribe(subscriber);

  list('/v/b.nef', '/v/a.nef');
  getState().removeFiles(['/v/c.nef']);
  getState().markMetadataPending([]);
  getState().setFileNamePattern('');
  getState().setFilesOnlineByFolder('/v');
  getState().setFilesOnlineByFolder('/v');

  expect(listed()).toEqual(['/v/a.nef', '/v/b.nef']);
  expect(getState().files).toBe(before.files);
  expect(subscriber.mock.calls.length, 'only the folder that was first heard of').toBe(1);
  end();
});

it('takes over the new size of a file that another program has saved again', () => {
  list('/v/a.nef', '/v/b.nef');
  getState().setFilesOfflineByFolder('/v');
  getState().addFiles([3, 2].map((fileSize) => exampleFile('/v/a.nef', { fileSize })));
  getState().addFiles([3, 2].map((fileSize) => exampleFile('/v/a.nef', { fileSize })));
  getState().addFiles([exampleFile('/v/c.nef')]);
  expect(getState().files).toMatchObject([
    { fileSize: 2, isOffline: true },
    { fileSize: 1 },
    { fileSize: 1 },
  ]);
});

describe.each([
  ['files', () => getState().removeFiles(['/v/Card/a.nef', '/v/Card2/c.nef']), ['/v/Card/Inner/b.nef']],
  ['a folder', () => getState().removeFolder('/v/Card2'), ['/v/Card/a.nef', '/v/Card/Inner/b.nef']],
  [
    'a folder inside another registered one',
    () => getState().removeFolder('/v/Card/Inner'),
    ['/v/Card/a.nef', '/v/Card/Inner/b.nef', '/v/Card2/c.nef'],
  ],
  [
    'a folder that holds another registered one',
    () => getState().removeFolder('/v/Card'),
    ['/v/Card/Inner/b.nef', '/v/Card2/c.nef'],
  ],
])('without %s', (_what, remove, left) => {
  it('keeps the rest, and an index of exactly that', () => {
    getState().addFolders(['/v/Card', '/v/Card/Inner', '/v/Card2']);
    list('/v/Card/a.nef', '/v/Card/Inner/b.nef', '/v/Card2/c.nef');

    remove();

    expect(listed()).toEqual(left);
    const index = getState().filePathIndex;
    expect(
      ['/v/Card/a.nef', '/v/Card/Inner/b.nef', '/v/Card2/c.nef'].filter((path) => index.has(path)),
    ).toEqual(left);
  });
});

it('keeps the LUTs of files that may come back, but not their positions', () => {
  list('/v/a.mov', '/v/b.mov');
  getState().setFileLut(['/v/a.mov'], '/luts/warm.cube');
  getState().addGpxFilePath('/v/a.mov');

  getState().removeFiles(['/v/a.mov']);
  expect(getState().fileLuts.get('/v/a.mov')).toBe('/luts/warm.cube');
  expect(getState().gpxFilePaths.size).toBe(0);
});

it('does not offer to scan a removed folder again', () => {
  const rest: Omit<ScanWarning, 'folderPath'> = {
    phase: 'delta',
    issueCount: 1,
    deletedFilesSkipped: true,
    samplePaths: [],
    message: '',
  };
  getState().addFolders(['/v/Card', '/v/Card2']);
  getState().addScanWarning({ folderPath: '/v/Card', ...rest });
  getState().addScanWarning({ folderPath: '/v/Card2', ...rest });
  getState().removeFolder('/v/Card');
  expect(getState().scanWarnings).toEqual([{ folderPath: '/v/Card2', ...rest }]);
});

it('closes the viewer and forgets the folder when the shown file goes with it', () => {
  const [shown, other] = [exampleFile('E:\\DCIM\\a.nef'), exampleFile('/v/b.nef')];
  getState().addFolders(['E:\\', '/v']);
  getState().addFiles([shown, other]);
  getState().selectAll([shown, other]);
  getState().openViewer(shown);
  getState().toggleFileSelection(other.filePath);
  setState({ activeFolder: 'E:\\DCIM', fileRatings: PathMap.of([[shown.filePath, 3]]) });

  getState().removeFolder('E:\\');

  expect(getState()).toMatchObject({
    currentFolders: ['/v'],
    activeFolder: null,
    stillPreviewPath: null,
    viewerMode: false,
    selectedFile: null,
    selectedFiles: new Set([other.filePath]),
  });
  expect(getState().fileRatings.size).toBe(0);
});

it('follows a drive that comes back elsewhere, with all that belongs to its files', () => {
  const now = { createdAt: 1, updatedAt: 1 };
  const burstIn = (folder: string) => `nikon-z-burst|${folder}|NIKON Z 8|7|5715919`;
  getState().addFolders(['/old/Card', '/old/Card2']);
  list('/old/Card/a.mov', '/old/Card/b.nef', '/old/Card2/c.nef');
  getState().setScrubStatus('/old/Card/a.mov', 'ready', '/old/Card/a.mov');
  getState().restoreMediaStacks(
    [
      {
        stackId: 's',
        topFilePath: '/old/Card/b.nef',
        filePaths: ['/old/Card/a.mov', '/old/Card/b.nef'],
        ...now,
      },
    ],
    [{ autoStackKey: burstIn('/old/Card'), topFilePath: '/old/Card/b.nef', ignored: true, updatedAt: 1 }],
  );
  getState().restoreEditVariants([
    {
      variantId: 'v',
      originalFilePath: '/old/Card/b.nef',
      label: 'Edit 1',
      engine: null,
      color: 'blue',
      sortOrder: 1,
      ...now,
    },
  ]);
  setState({ activeFolder: '/old/Card', selectedFiles: new Set(['/old/Card/b.nef']) });
  getState().addScanWarning({
    folderPath: '/old/Card',
    phase: 'full',
    issueCount: 1,
    deletedFilesSkipped: false,
    samplePaths: [],
    message: '',
  });

  getState().moveFolder({ oldPath: '/old/Card', newPath: '/new/Card' });

  const state = getState();
  expect(listed()).toEqual(['/new/Card/a.mov', '/new/Card/b.nef', '/old/Card2/c.nef']);
  expect(state.currentFolders).toEqual(['/new/Card', '/old/Card2']);
  expect(state.activeFolder).toBe('/new/Card');
  expect(state.selectedFiles).toEqual(new Set(['/new/Card/b.nef']));
  expect(state.scanWarnings).toMatchObject([{ folderPath: '/new/Card' }]);
  expect(state.acquisitionStatusMap.get('/new/Card/a.mov')?.scrubSourcePath).toBe('/new/Card/a.mov');
  expect(state.mediaStacks.get('s')?.topFilePath).toBe('/new/Card/b.nef');
  expect([...state.mediaStackByFilePath.keys()]).toEqual(['/new/Card/a.mov', '/new/Card/b.nef']);
  expect(state.mediaAutoStackTopPaths.get(burstIn('/new/Card'))).toBe('/new/Card/b.nef');
  expect([...state.mediaAutoStackIgnoredKeys]).toEqual([burstIn('/new/Card')]);
  expect(state.resolveVariantSourcePath('kivoma-variant://v')).toBe('/new/Card/b.nef');
});

describe('a root that was renamed on its disk', () => {
  const online = () => getState().files.flatMap(({ filePath, isOffline }) => (isOffline ? [] : filePath));

  beforeEach(() => {
    getState().addFolders(['/Photos', '/Photos/Inner', '/Archive']);
    list('/Photos/a.nef', '/Photos/Inner/b.nef', '/Archive/c.nef');
    getState().setFilesOfflineByFolder('/Photos');
  });

  it('is one root, within reach, once it is added again', () => {
    getState().addFolders(['/Pictures']);
    getState().moveFolder({ oldPath: '/Photos', newPath: '/Pictures' });
    expect(getState().currentFolders).toEqual(['/Pictures', '/Photos/Inner', '/Archive']);
    expect([...getState().folderOnlineStatus]).toEqual([['/Pictures', true]]);
    expect(online()).toEqual(['/Pictures/a.nef', '/Archive/c.nef']);
  });

  it('stays where it was, without its photos, once it is found in another root', () => {
    getState().moveFolder({ oldPath: '/Photos', newPath: '/Archive/Photos', rootsStay: true });
    expect(getState().currentFolders).toEqual(['/Photos', '/Photos/Inner', '/Archive']);
    expect([...getState().folderOnlineStatus]).toEqual([['/Photos', false]]);
    expect(online()).toEqual(['/Archive/Photos/a.nef', '/Archive/Photos/Inner/b.nef', '/Archive/c.nef']);
  });
});
