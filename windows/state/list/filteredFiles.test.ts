import { describe, expect, it } from 'vitest';
import { exampleState, namesOf } from '../testing/exampleState.ts';
import type { FileListInputs } from './fileListInputs.ts';
import { getFilteredAndSortedFiles, getFilteredFiles } from './filteredFiles.ts';
import type { FilterState } from './filterState.ts';

const complete = { fileSize: 1, codec: 'avc1', resolution: '1920x1080' };
const state = exampleState(
  {
    known: {
      metadata: {
        ...complete,
        fileName: 'known',
        filePath: '/photos/known',
        cameraMake: 'NIKON CORPORATION',
        cameraModel: 'NIKON Z 8',
        lensModel: 'Z 50',
        fps: '',
        iso: '100',
        focusDistance: '1.25 m',
        creationTime: '2024-03-05 23:59:59',
      },
    },
    unknown: {
      metadata: { codec: 'Unknown', cameraModel: '', fps: 'Unknown', creationTime: '2024-03-06T00:00:00' },
    },
    unread: {},
    clip: {
      mediaType: 'movie',
      codecType: 'MOV',
      metadata: { codec: 'hvc1', colorTransfer: 'arib-std-b67' },
    },
    odd: { metadata: { codec: '', cameraModel: 'Unknown' } },
    offline: { isOffline: true },
  },
  {
    fileRatings: new Map([
      ['/photos/known', 3],
      ['/photos/clip', 5],
      ['/photos/odd', 0],
    ]),
    fileColorLabels: new Map([['/photos/known', 2]]),
    fileCustomTags: new Map([
      ['/photos/known', ['a', 'b']],
      ['/photos/clip', ['b']],
    ]),
    fileLuts: new Map([['/photos/clip', '/luts/a.cube']]),
    editedFilePaths: new Set(['/photos/known']),
    metadataStatusMap: new Map([
      ['/photos/clip', 'noData'],
      ['/photos/odd', 'pending'],
    ]),
    acquisitionStatusMap: new Map([
      ['/photos/known', { thumbnailReady: true, scrubStatus: 'notApplicable', scrubSourcePath: null }],
    ]),
    thumbPathMap: new Map([['/photos/known', '/thumbnails/1.jpg']]),
  },
);

const all = 'known unknown unread clip odd offline';

describe('the filters', () => {
  it.each<[Partial<FilterState>, string]>([
    [{}, all],
    [{ codec: ['avc1'] }, 'known'],
    [{ codec: ['__nodata__'] }, 'unknown unread offline'],
    [{ codec: ['__nodata__', 'hvc1'] }, 'unknown unread clip offline'],
    [{ cameraModel: ['__nodata__'] }, 'unknown unread clip offline'],
    [{ cameraModel: ['Unknown'] }, 'odd'],
    [{ fps: ['__nodata__'] }, 'unknown unread clip odd offline'],
    [{ iso: ['100'], lens: ['Z 50', 'Z 85'] }, 'known'],
    [{ iso: ['100'], lens: ['z 50'] }, ''],
    [{ colorCategory: ['H.265 / HDR (HLG)'] }, 'clip'],
    [{ focusDistance: ['1.25 m', '__nodata__'] }, 'known'],
    [{ dateFrom: '2024-03-05', dateTo: '2024-03-05' }, 'known'],
    [{ dateFrom: '2024-03-06' }, 'unknown'],
    [{ dateTo: '2024-03-06' }, 'known unknown'],
    [{ ratingFilter: { mode: 'exact', value: 0 } }, 'unknown unread odd offline'],
    [{ ratingFilter: { mode: 'unrated', value: 3 } }, 'unknown unread odd offline'],
    [{ ratingFilter: { mode: 'lte', value: 3 } }, 'known'],
    [{ ratingFilter: { mode: 'gte', value: 3 } }, 'known clip'],
    [{ colorLabel: [0] }, 'unknown unread clip odd offline'],
    [{ colorLabel: [1, 2] }, 'known'],
    [{ customTagIds: ['a', 'b'] }, 'known'],
    [{ customTagIds: ['a', 'b'], customTagMode: 'or' }, 'known clip'],
    [{ customTagUntagged: true }, 'unknown unread odd offline'],
    [{ customTagUntagged: true, customTagIds: ['a'] }, ''],
    [{ lutApplied: true }, 'clip'],
    [{ hasEdited: true }, 'known'],
    [{ hasEdited: false, hasGpx: false }, 'unknown unread clip odd offline'],
    [{ aiClipPaths: [] }, all],
    [{ aiClipPaths: ['/photos/odd', '/photos/gone'] }, 'odd'],
    [{ metadataState: ['noData'] }, 'clip'],
    [{ metadataState: ['pending'] }, 'unknown unread odd'],
    [{ acquisitionState: ['missing'] }, 'unknown unread clip odd'],
    [{ fileNamePattern: 'UN' }, 'unknown unread'],
    [{ petType: 'cat' }, all],
  ])('%o keep %s', (filters, names) => {
    expect(namesOf(getFilteredFiles({ ...state, filters: { ...state.filters, ...filters } }))).toBe(names);
  });

  it('leave out the tags while these are switched off', () => {
    const filters = { ...state.filters, customTagIds: ['a'], customTagUntagged: true };
    const customTagSettings = { ...state.customTagSettings, enabled: false };
    expect(getFilteredFiles({ ...state, filters, customTagSettings })).toBe(state.files);
  });
});

describe('the chosen folder and kind', () => {
  const folders = exampleState({
    '/a/b/1.nef': {},
    '/a/b/2.mov': { mediaType: 'movie' },
    '/a/bc/3.nef': {},
    'E:\\DCIM/4.nef': {},
  });

  it.each([
    ['/a/b', 'all', '1.nef 2.mov'],
    ['/a', 'still', '1.nef 3.nef'],
    [null, 'movie', '2.mov'],
    ['E:\\', 'all', '4.nef'],
    ['__trash__', 'all', ''],
  ] as const)('%s with %s holds %s', (activeFolder, mediaMode, names) => {
    expect(namesOf(getFilteredFiles({ ...folders, activeFolder, mediaMode }))).toBe(names);
  });
});

describe('the list', () => {
  it('stays the same while nothing changes that it depends on', () => {
    const before = { ...state, filters: { ...state.filters, hasEdited: false, fileNamePattern: 'o' } };
    const list = getFilteredAndSortedFiles(before);
    const after = {
      ...before,
      filters: { ...before.filters },
      fileMetadataMap: new Map(),
      fileRatings: new Map(),
      thumbPathMap: new Map(),
    };
    expect(getFilteredAndSortedFiles(after)).toBe(list);
  });

  it('stays the same when new metadata leave its files and their order as they are', () => {
    const before = {
      ...state,
      sortBy: 'date' as const,
      filters: { ...state.filters, codec: ['avc1', 'hvc1'] },
    };
    const list = getFilteredAndSortedFiles(before);
    const added: FileListInputs['fileMetadataMap'] = {
      get: (path) => (path === '/photos/unread' ? { codec: 'av01' } : state.fileMetadataMap.get(path)),
      has: () => true,
    };
    expect(getFilteredAndSortedFiles({ ...before, fileMetadataMap: added })).toBe(list);
  });

  it('follows a name that is typed and taken back', () => {
    const named = (fileNamePattern: string) =>
      namesOf(getFilteredAndSortedFiles({ ...state, filters: { ...state.filters, fileNamePattern } }));
    expect(['n', 'kn', 'kn*n', 'n*n', 'u', ''].map(named)).toEqual([
      'known offline unknown unread',
      'known unknown',
      'known unknown',
      'known unknown',
      'unknown unread',
      'clip known odd offline unknown unread',
    ]);
  });
});
