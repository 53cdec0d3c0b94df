import { expect, it } from 'vitest';
import { folderOf } from '../../../common/base/paths.ts';
import { exampleState } from '../testing/exampleState.ts';
import type { MetadataStatus } from './fileListInputs.ts';
import { getMetadataFolderProgress, getMetadataOverallProgress, getMissingCount } from './folderProgress.ts';

const read = { fileName: '1', filePath: '/1', fileSize: 1, codec: 'NEF', resolution: '6000x4000' };
const state = {
  ...exampleState(
    {
      '/a/1.nef': { metadata: read },
      '/a/2.nef': { metadata: read },
      '/a/b/3.nef': { metadata: read },
      '/a/b/c/4.nef': {},
      '/a/b/c/5.nef': { isOffline: true },
      '/elsewhere/6.nef': {},
    },
    {
      thumbPathMap: new Map([
        ['/a/1.nef', '/1.jpg'],
        ['/a/b/3.nef', '/3.jpg'],
      ]),
      metadataStatusMap: new Map([['/a/b/3.nef', 'noData']]),
      activeFolder: '/a/b',
      filters: { fileNamePattern: '?.nef', aiClipPaths: ['/a/1.nef', '/a/b/c/5.nef', '/elsewhere/6.nef'] },
    },
  ),
  currentFolders: ['/a', '/empty', '/a/b'],
};

it('counts the progress of each root folder', () => {
  expect([...getMetadataFolderProgress(state)]).toEqual([
    ['/a', { total: 2, loaded: 1, pending: 1, noData: 0 }],
    ['/empty', { total: 0, loaded: 0, pending: 0, noData: 0 }],
    ['/a/b', { total: 2, loaded: 0, pending: 1, noData: 1 }],
  ]);
  expect(getMetadataOverallProgress(state)).toEqual({ total: 4, loaded: 1, pending: 2, noData: 1 });
});

it('counts a file under "no data" once its metadata or its thumbnail has failed', () => {
  const failed = {
    thumbnailReady: false,
    thumbnailFailed: true,
    scrubStatus: 'notApplicable',
    scrubSourcePath: null,
  } as const;
  const files = {
    '/a/1.nef': { metadata: { ...read, extractionFailed: true } },
    '/a/2.nef': { metadata: read },
    '/a/3.nef': { metadata: read },
  };
  const damaged = exampleState(files, { acquisitionStatusMap: new Map([['/a/2.nef', failed]]) });
  expect(getMetadataOverallProgress({ ...damaged, currentFolders: ['/a'] })).toMatchObject({
    pending: 1,
    noData: 2,
  });
});

it('counts the reachable files that lack something, whatever is filtered, and follows their changes', () => {
  expect(getMissingCount(state)).toBe(2);
  const noThumbnail = {
    thumbnailReady: false,
    thumbnailFailed: true,
    scrubStatus: 'notApplicable',
    scrubSourcePath: null,
  } as const;
  expect(getMissingCount({ ...state, acquisitionStatusMap: new Map([['/a/2.nef', noThumbnail]]) })).toBe(3);
  expect(getMissingCount(state)).toBe(2);
  expect(getMissingCount({ ...state, fileMetadataMap: new Map() })).toBe(5);
});

it('counts only the folders again whose values have changed', () => {
  const looked: string[] = [];
  const byFolder = <Value>(values: Record<string, Value>) => ({
    has: () => true,
    get(path: string) {
      looked.push(path);
      return values[folderOf(path)];
    },
    folderOf: (path: string) => values[folderOf(path)],
  });
  const { files } = exampleState({ '/a/1.nef': {}, '/b/2.nef': {} });
  const fileMetadataMap = byFolder({ '/a': read, '/b': read });
  const metadataStatusMap = byFolder<MetadataStatus>({});
  const acquisitionStatusMap = new Map();
  const loadedWith = (thumbPaths: Record<string, string>) => {
    const thumbPathMap = byFolder(thumbPaths);
    const progress = {
      files,
      currentFolders: ['/a', '/b'],
      fileMetadataMap,
      metadataStatusMap,
      thumbPathMap,
      acquisitionStatusMap,
    };
    return getMetadataOverallProgress(progress).loaded;
  };

  expect(loadedWith({ '/b': '/2.jpg' })).toBe(1);
  looked.length = 0;
  expect(loadedWith({ '/a': '/1.jpg', '/b': '/2.jpg' })).toBe(2);
  expect(new Set(looked)).toEqual(new Set(['/a/1.nef']));
});
