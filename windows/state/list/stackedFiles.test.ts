import { describe, expect, it } from 'vitest';
import type { EditVariant } from '../../../common/edit/editVariant.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { PathMap } from '../pathMap.ts';
import { type Example, exampleState } from '../testing/exampleState.ts';
import type { FileListInputs } from './fileListInputs.ts';
import { getStackedDisplayFiles } from './stackedFiles.ts';
import type { StackInputs } from './stackInputs.ts';

/** Stacks by their members with the top first, in brackets when collapsed. */
function shown(state: FileListInputs & StackInputs): string {
  return getStackedDisplayFiles(state)
    .map(({ fileName, stackInfo }) => {
      if (!stackInfo) return fileName;
      const names = stackInfo.memberFilePaths.map((path) => path.split('/').at(-1)).join('+');
      if (!stackInfo.isExpanded) return `[${names}]`;
      return stackInfo.isTop ? `${fileName}:${names}` : fileName;
    })
    .join(' ');
}

const manual = (stackId: string, topFilePath: string, ...names: string[]) => {
  const filePaths = names.map((name) => `/photos/${name}`);
  return {
    mediaStacks: new Map([
      [stackId, { stackId, topFilePath: `/photos/${topFilePath}`, filePaths, createdAt: 0, updatedAt: 0 }],
    ]),
    mediaStackByFilePath: new Map(filePaths.map((path) => [path, stackId])),
  };
};

const variant = (variantId: string, original: string): EditVariant => ({
  variantId,
  originalFilePath: `/photos/${original}`,
  label: variantId,
  engine: null,
  color: 'blue',
  sortOrder: 1,
  createdAt: 0,
  updatedAt: 0,
});

/** A frame of a burst, so many seconds after its start. */
const frame = (seconds: number, metadata: FileMetadata = {}): Example => ({
  metadata: {
    cameraMake: 'NIKON CORPORATION',
    cameraModel: 'Nikon Z 8',
    burstGroupId: 7,
    creationTime: new Date(Date.UTC(2024, 2, 5, 10) + seconds * 1000).toISOString(),
    ...metadata,
  },
});

describe('stacks that the user made', () => {
  const files = { a: {}, b: {}, c: {}, d: {} };
  const stack = manual('s', 'c', 'b', 'c', 'd');

  it('stand in the place of their first file', () => {
    expect(shown(exampleState(files, stack))).toBe('a [c+b+d]');
    expect(shown(exampleState(files, { ...stack, mediaStackExpandedIds: new Set(['manual:s']) }))).toBe(
      'a c:c+b+d b d',
    );
  });

  it('show the files that pass the filters, and none of one file alone', () => {
    const among = (aiClipPaths: string[]) =>
      shown(exampleState(files, { ...stack, filters: { aiClipPaths } }));
    expect(among(['/photos/a', '/photos/b', '/photos/d'])).toBe('a [b+d]');
    expect(among(['/photos/a', '/photos/c'])).toBe('a c');
  });
});

describe('edit variants', () => {
  const files = { a: {}, b: {} };
  const editVariantsByOriginalPath = new Map([['/photos/a', [variant('v1', 'a'), variant('v2', 'a')]]]);

  it('are stacked under their original, or the one that the user put on top', () => {
    expect(shown(exampleState(files, { editVariantsByOriginalPath }))).toBe('[a+v1+v2] b');
    const mediaAutoStackTopPaths = new Map([['edit-variant|/photos/a', 'kivoma-variant://v2']]);
    expect(shown(exampleState(files, { editVariantsByOriginalPath, mediaAutoStackTopPaths }))).toBe(
      '[v2+a+v1] b',
    );
  });

  it('follow their original when the user has dissolved their stack', () => {
    const mediaAutoStackIgnoredKeys = new Set(['edit-variant|/photos/a']);
    expect(shown(exampleState(files, { editVariantsByOriginalPath, mediaAutoStackIgnoredKeys }))).toBe(
      'a a · v1 a · v2 b',
    );
  });

  it('stay in a stack that the user made', () => {
    const stack = manual('s', 'b', 'b', 'v1');
    const mediaStackByFilePath = new Map([
      ['/photos/b', 's'],
      ['kivoma-variant://v1', 's'],
    ]);
    expect(shown(exampleState(files, { ...stack, mediaStackByFilePath, editVariantsByOriginalPath }))).toBe(
      '[a+v2] [b+v1]',
    );
  });
});

describe('bursts of a Nikon Z', () => {
  const stackBursts = { nikonBurstAutoStackingEnabled: true };

  it.each<[string, Record<string, Example>, Partial<StackInputs>, string]>([
    ['end after five minutes', { 4: frame(301), 3: frame(299), 2: frame(120), 1: frame(0) }, {}, '[1+2+3] 4'],
    [
      'go on for hours as several',
      { 1: frame(0), 2: frame(1), 3: frame(7200), 4: frame(7201) },
      {},
      '[1+2] [3+4]',
    ],
    [
      'are of one camera',
      { 1: frame(0), 2: frame(1, { cameraModel: 'Nikon Z 9' }), 3: frame(2) },
      {},
      '[1+3] 2',
    ],
    ['are of one folder', { '/x/1': frame(0), '/y/2': frame(1), '/x/3': frame(2) }, {}, '[1+3] 2'],
    [
      'need a group and a time',
      { 1: frame(0), 2: frame(1, { burstGroupId: null }), 3: frame(2, { creationTime: '' }), 4: frame(3) },
      {},
      '[1+4] 2 3',
    ],
    [
      'are not of other cameras',
      { 1: frame(0, { cameraModel: 'Nikon D850' }), 2: frame(1, { cameraModel: 'Nikon D850' }) },
      {},
      '1 2',
    ],
    [
      'order frames of one moment as the camera counts them',
      {
        'a1.nef': frame(0, { fileNumber: 12 }),
        'a2.nef': frame(0, { shutterCount: 11 }),
        'a_10.nef': frame(0),
      },
      {},
      '[a_10.nef+a2.nef+a1.nef]',
    ],
    [
      'leave a frame to its edit variants',
      { 1: frame(0), 2: frame(1), 3: frame(2) },
      { editVariantsByOriginalPath: new Map([['/photos/1', [variant('v', '1')]]]) },
      '[1+v] [2+3]',
    ],
    [
      'leave a frame to a stack that is not shown',
      { 1: frame(0), 2: frame(1), 3: frame(2) },
      manual('s', '1', '1', 'elsewhere'),
      '1 [2+3]',
    ],
    [
      'can be dissolved',
      { 1: frame(0), 2: frame(1) },
      {
        mediaAutoStackIgnoredKeys: new Set([
          `nikon-z-burst|/photos|Nikon Z 8|7|${Date.UTC(2024, 2, 5, 10) / 300_000}`,
        ]),
      },
      '1 2',
    ],
  ])('%s', (_, files, choices, list) => {
    expect(shown(exampleState(files, { ...stackBursts, ...choices }))).toBe(list);
  });
});

it('looks for bursts only where metadata has arrived, and keeps the cards of all others', () => {
  const state = exampleState(
    { '/a/1': frame(0), '/a/2': frame(1), '/b/1': frame(0), '/b/2': frame(1), '/b/3': {} },
    { nikonBurstAutoStackingEnabled: true },
  );
  const known = PathMap.of(state.fileMetadataMap as Map<string, FileMetadata>);
  const before = getStackedDisplayFiles({ ...state, fileMetadataMap: known });
  const arrived = known.with([['/b/3', frame(2).metadata ?? {}]]);
  const after = { ...state, fileMetadataMap: arrived };
  expect(shown(after)).toBe('[1+2] [1+2+3]');
  expect(getStackedDisplayFiles(after)[0]).toBe(before[0]);
});

it('gives the list itself when there is nothing to stack', () => {
  const state = exampleState({ b: {}, a: {} });
  const list = getStackedDisplayFiles(state);
  const reported: FileListInputs['fileMetadataMap'] = new Map([['/photos/a', {}]]);
  expect(getStackedDisplayFiles({ ...state, fileMetadataMap: reported })).toBe(list);
});
