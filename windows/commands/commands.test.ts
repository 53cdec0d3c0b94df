import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { exampleFile, exampleWindow } from '../../tests/support/exampleWindow.ts';
import { type FileStore, PathMap, useFileStore } from '../state/index.ts';
import {
  browsingCommands,
  followBrowsePlace,
  listenForCommands,
  markingCommands,
  runCommand,
  windowCommands,
} from './index.ts';

vi.mock(import('../../bridge/contract/index.ts'), async (original) => ({
  ...(await original()),
  isBuilt: () => true,
}));

const initial = useFileStore.getState();
const stills = ['/a', '/b', '/c', '/d', '/e', '/f', '/g'].map((path) => exampleFile(path));
const files = [...stills, exampleFile('/h', { mediaType: 'movie' })];

let window: ReturnType<typeof exampleWindow>;
let openDialog: object | null;
let endings: (() => void)[];

beforeEach(() => {
  window = exampleWindow();
  openDialog = null;
  vi.stubGlobal('document', { querySelector: () => openDialog });
  vi.stubGlobal('Element', class {});
  useFileStore.setState({ ...initial, files, currentFolders: ['/'], gridColumnCount: 3 });
  endings = [
    listenForCommands([...browsingCommands, ...markingCommands, ...windowCommands]),
    followBrowsePlace(),
  ];
});
afterEach(() => {
  for (const end of endings) end();
  vi.unstubAllGlobals();
});

/** Presses keys as `Mod+Shift+q`. Answers whether the page was kept from using them itself. */
function press(keys: string): boolean {
  const key = keys.endsWith('+') ? '+' : (keys.split('+').at(-1) ?? '');
  const event = Object.assign(new Event('keydown', { cancelable: true }), {
    key: key === 'Space' ? ' ' : key,
    code: '',
    metaKey: keys.includes('Mod+'),
    ctrlKey: keys.includes('Ctrl+'),
    altKey: keys.includes('Alt+'),
    shiftKey: keys.includes('Shift+'),
  });
  window.page.dispatchEvent(event);
  return event.defaultPrevented;
}

const select = (...paths: string[]): Partial<FileStore> => ({
  selectedFile: files.find(({ filePath }) => filePath === paths[0]) ?? null,
  selectedFiles: new Set(paths),
});

const tags = (values: { swapped?: boolean } = {}): Partial<FileStore> => ({
  customTagSettings: {
    enabled: true,
    numberShortcutSwapEnabled: values.swapped ?? false,
    tags: ['wed', 'dog'].map((id, order) => ({ id, code: id, description: '', color: '#ffffff', order })),
  },
});
const labelled = (...paths: string[]): Partial<FileStore> => ({
  fileColorLabels: PathMap.of(paths.map((path) => [path, 2])),
});
const inViewer = { stillPreviewPath: '/a', viewerMode: true };

it.each<[keys: string, given: Partial<FileStore>[], request: unknown[] | undefined]>([
  ['3', [select('/a', '/b')], ['setRating', ['/a', '/b'], 3]],
  ['0', [select('/a')], ['setRating', ['/a'], 0]],
  ['6', [select('/a')], undefined],
  ['Shift+3', [select('/a')], undefined],
  ['3', [], undefined],
  ['3', [select('/a'), inViewer], undefined],
  ['Mod+3', [select('/a')], undefined],

  ['1', [select('/a'), tags()], ['setRating', ['/a'], 1]],
  ['Mod+2', [select('/a'), tags()], ['customTagsAdd', ['/a'], ['dog']]],
  ['Ctrl+0', [select('/a'), tags()], ['customTagsClear', ['/a']]],
  ['2', [select('/a'), tags({ swapped: true })], ['customTagsAdd', ['/a'], ['dog']]],
  ['0', [select('/a'), tags({ swapped: true })], ['customTagsClear', ['/a']]],
  ['Mod+2', [select('/a'), tags({ swapped: true })], ['setRating', ['/a'], 2]],
  ['Mod+7', [select('/a'), tags({ swapped: true })], undefined],

  ['q', [select('/a')], ['setFileColorLabels', ['/a'], 1]],
  ['Q', [select('/a')], ['setFileColorLabels', ['/a'], 1]],
  ['Shift+Q', [select('/a')], undefined],
  ['w', [select('/a'), labelled('/a')], ['setFileColorLabels', ['/a'], 0]],
  ['w', [select('/a', '/b'), labelled('/a')], ['setFileColorLabels', ['/a', '/b'], 2]],
  ['y', [select('/a', '/b')], ['setFileColorLabels', ['/a', '/b'], 0]],

  ['Mod+r', [], ['scanFoldersDelta', ['/']]],
  ['Ctrl+Mod+r', [], undefined],
  ['Space', [select('/h')], ['openNativeVideoPlayer', '/h', 'NEF', undefined]],
  ['Escape', [select('/h'), { viewerMode: true, videoPlayerActive: true }], ['videoPlayerClose']],
])('%s', (keys, given, request) => {
  for (const values of given) useFileStore.setState(values);
  expect(press(keys)).toBe(request !== undefined);
  expect(window.requests).toEqual(request ? [request] : []);
});

it.each<[keys: string, from: string, to: string]>([
  ['ArrowRight', '/a', '/b'],
  ['ArrowRight', '/h', '/h'],
  ['ArrowLeft', '/b', '/a'],
  ['ArrowDown', '/b', '/e'],
  ['ArrowDown', '/g', '/h'],
  ['ArrowUp', '/b', '/a'],
])('%s leads from %s to %s', (keys, from, to) => {
  useFileStore.setState(select(from));
  expect(press(keys)).toBe(from !== to);
  expect([...useFileStore.getState().selectedFiles]).toEqual([to]);
});

it.each([
  ['ArrowRight', '/d'],
  ['ArrowLeft', '/b'],
  ['ArrowDown', '/f'],
])('%s goes on from where a vanished file stood', (keys, to) => {
  useFileStore.setState(select('/c'));
  useFileStore.getState().removeFiles(['/c']);
  press(keys);
  expect(useFileStore.getState().selectedFile?.filePath).toBe(to);
});

it('leaves everything as it is behind a dialog', () => {
  useFileStore.setState(select('/a'));
  openDialog = {};
  const before = useFileStore.getState();
  for (const keys of ['3', 'q', 'ArrowRight', 'Space', 'Mod+f', 'Mod+a']) expect(press(keys)).toBe(false);
  window.push('onLoupedeckCommand', { command: 'rate-3' });
  expect(useFileStore.getState()).toBe(before);
});

it('tells of what fails after a command has been run', async () => {
  const told = vi.spyOn(console, 'error').mockImplementation(() => {});
  const failure = new Error('The disk is full');
  runCommand({ id: 'copy', run: async () => Promise.reject(failure) });
  await vi.waitFor(() => expect(told).toHaveBeenCalledWith('[background]', failure));
});

it.each<[command: string, ratings: number[]]>([
  ['rating-increase', [3, 3, 3]],
  ['rating-decrease', [1, 1, 1]],
  ['rate-4', [4, 4, 4]],
  ['rate-6', [2, 5, 0]],
  ['rating-reset', [0, 0, 0]],
])('the controller can ask for %s', (command, ratings) => {
  const selected = ['/a', '/b', '/c'];
  useFileStore.setState({
    ...select(...selected),
    fileRatings: PathMap.of([
      ['/a', 2],
      ['/b', 5],
    ]),
  });
  window.push('onLoupedeckCommand', { command });
  const { fileRatings } = useFileStore.getState();
  expect(selected.map((path) => fileRatings.get(path) ?? 0)).toEqual(ratings);
});
