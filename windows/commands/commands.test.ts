/*
 * Presses keys and sends controller events against the real store and command lists, then checks
 * the requests that the example window has recorded or the state that results. Before each test
 * the browser, viewer and window scopes are set up as the application would have them, with eight
 * files in three columns. Tests about the listening itself add screens of their own through
 * `mount`, whose commands write to a log. Everything that listens is put into `disposers` and
 * removed after the test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type FileStore, PathMap, useFileStore } from '../state/index.ts';
import { exampleFile, exampleWindow } from '../state/testing/exampleWindow.ts';
import {
  browsingCommands,
  type Command,
  type CommandSet,
  isViewerShown,
  listenForCommands,
  markingCommands,
  playerCommands,
  runOnSelection,
  selectionContext,
  trackSelectedIndex,
  windowCommands,
} from './index.ts';
import { press } from './testing/press.ts';

/**
 * Taken before any test has run; spreading it in `beforeEach` puts back the fields that an earlier
 * test has changed.
 */
const initial = useFileStore.getState();
const stills = ['/a', '/b', '/c', '/d', '/e', '/f', '/g'].map((path) => exampleFile(path));
const files = [...stills, exampleFile('/h', { mediaType: 'movie' })];

/**
 * Hides the global `window` in these tests. It records requests in `requests` and sends controller
 * events with `push`.
 */
let window: ReturnType<typeof exampleWindow>;
let openDialog: object | null;
let disposers: (() => void)[];

beforeEach(() => {
  window = exampleWindow();
  openDialog = null;
  vi.stubGlobal('document', { querySelector: () => openDialog });
  // Nothing is an instance of this empty class, so no key event seems to come from an element such
  // as a text field.
  vi.stubGlobal('Element', class {});
  useFileStore.setState({ ...initial, files, currentFolders: ['/'], gridColumnCount: 3 });
  disposers = [
    listenForCommands({
      scope: 'browser',
      commands: [...browsingCommands, ...markingCommands],
      getContext: selectionContext,
    }),
    listenForCommands({
      scope: 'viewer',
      commands: playerCommands,
      getContext: selectionContext,
      // The player's commands are registered all the time, and this check keeps them silent until
      // a viewer is shown.
      isActive: () => isViewerShown(useFileStore.getState()),
    }),
    listenForCommands({ scope: 'window', commands: windowCommands, getContext: selectionContext }),
    trackSelectedIndex(),
  ];
});
afterEach(() => {
  for (const dispose of disposers) dispose();
  vi.unstubAllGlobals();
});

/**
 * The first path becomes the selected file. Without paths nothing is selected.
 */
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
/**
 * Label 2 is the one that W gives. On a file that has it W takes it away, but in a selection where
 * only some have it W gives it to all.
 */
const labelled = (...paths: string[]): Partial<FileStore> => ({
  fileColorLabels: PathMap.of(paths.map((path) => [path, 2])),
});
const inViewer = { stillPreviewPath: '/a', viewerMode: true };

// The last column is the only request that the keys may cause; undefined means that the key is
// left alone. The given states are applied in order, so a later one wins.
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
  ['Space', [select('/h'), { viewerMode: true, videoPlayerClip: files[7] ?? null }], ['videoPlayerClose']],
])('%s', (keys, given, request) => {
  for (const values of given) useFileStore.setState(values);
  expect(press(keys)).toBe(request !== undefined);
  expect(window.requests).toEqual(request ? [request] : []);
});

it.each([
  ['a French 3', '"', 'Digit3', ['setRating', ['/a'], 3]],
  ['a Korean W', 'ㅈ', 'KeyW', ['setFileColorLabels', ['/a'], 2]],
  ['a French minus with Control', 'Ctrl+-', 'Digit6', undefined],
])('%s does what it says on the key', (_which, keys, code, request) => {
  useFileStore.setState(select('/a'));
  // The Control case is handled too, but as a minus and not as the 6 of its `code`, hence no
  // request.
  expect(press(keys, { code })).toBe(true);
  expect(window.requests).toEqual(request ? [request] : []);
});

it('a held key steps on, and marks and opens only once', () => {
  useFileStore.setState(select('/a'));
  const hold = (keys: string) => {
    // One press and two repeats: a command that repeats runs three times, from /a to /d.
    for (const repeat of [false, true, true]) press(keys, { repeat });
  };
  hold('ArrowRight');
  expect(useFileStore.getState().selectedFile?.filePath).toBe('/d');
  hold('w');
  expect(useFileStore.getState().fileColorLabels.get('/d')).toBe(2);
  hold('Space');
  expect(useFileStore.getState().stillPreviewPath).toBe('/d');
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
  // At either end a step leads nowhere, so the key is not taken. A longer step stops at the end
  // instead: from /g at place 6, down by 3 leads to /h at 7.
  expect(press(keys)).toBe(from !== to);
  expect([...useFileStore.getState().selectedFiles]).toEqual([to]);
});

it.each([
  ['ArrowRight', '/d'],
  ['ArrowLeft', '/b'],
  ['ArrowDown', '/f'],
])('%s goes on from where a vanished file stood', (keys, to) => {
  useFileStore.setState(select('/c'));
  // With /c gone from place 2, /d moves up into it and counts as the next file. Down by 3
  // therefore leads to place 4, now /f, and left to place 1, /b.
  useFileStore.getState().removeFiles(['/c']);
  press(keys);
  expect(useFileStore.getState().selectedFile?.filePath).toBe(to);
});

it.each<[how: string, change: Partial<FileStore>, first: string]>([
  ['in another folder', { activeFolder: '/v', ...select() }, '/v/1'],
  ['where the user has scrolled to', { gridScrollAnchorFilePath: '/v/3' }, '/v/3'],
  [
    'below a row that is nearly past',
    { gridScrollAnchorFilePath: '/v/3', gridScrollOffsetRatio: 0.9 },
    '/v/6',
  ],
])('the arrows begin at the first photo in view %s', (_how, change, first) => {
  const others = [...'12345678'].map((name) => exampleFile(`/v/${name}`));
  // First a file of the old folder is selected, so that there is a remembered place. The arrows
  // must not go on from it once the folder has changed and the selection is empty.
  useFileStore.setState({ files: [...stills, ...others], ...select('/g') });
  useFileStore.setState({ activeFolder: '/v', ...select(), ...change });
  press('ArrowDown');
  expect(useFileStore.getState().selectedFile?.filePath).toBe(first);
});

it('leaves everything as it is behind a dialog', () => {
  useFileStore.setState(select('/a'));
  openDialog = {};
  const before = useFileStore.getState();
  for (const keys of ['3', 'q', 'ArrowRight', 'Space', 'Mod+f', 'Mod+a']) expect(press(keys)).toBe(false);
  window.push('onLoupedeckCommand', { command: 'rate-3' });
  // Compares the object itself: any `setState` with a change would have made a new one.
  expect(useFileStore.getState()).toBe(before);
});

it('reports what fails after a command has been run', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const failure = new Error('The disk is full');
  // `runCommand` returns before the promise rejects, so the error can only arrive by way of
  // `inBackground`.
  runOnSelection({ id: 'copy', run: async () => Promise.reject(failure) });
  await vi.waitFor(() => expect(logged).toHaveBeenCalledWith('[background]', failure));
});

it.each<[command: string, ratings: number[]]>([
  ['rating-increase', [3, 3, 3]],
  ['rating-decrease', [1, 1, 1]],
  ['rate-4', [4, 4, 4]],
  ['rate-6', [2, 5, 0]],
  ['rating-reset', [0, 0, 0]],
])('the controller can ask for %s', (command, ratings) => {
  const selected = ['/a', '/b', '/c'];
  // /a has 2, /b has 5 and /c has none. A step counts from the 2 of the selected file and gives
  // the result to all three, so up makes 3 and down 1.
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

/** Mounts a screen whose context is a log, which its commands write to. */
function mount(scope: CommandSet<unknown>['scope'], commands: readonly Command<unknown[]>[]) {
  const log: unknown[] = [];
  const unmount = listenForCommands({ scope, commands, getContext: () => log });
  // Tests that unmount a screen themselves cause a second call after the test, so unmounting twice
  // must do no harm.
  disposers.push(unmount);
  return { log, unmount };
}
const logging = (id: string, more: Partial<Command<unknown[]>>): Command<unknown[]> => ({
  id,
  run: (log) => log.push(id),
  ...more,
});

it('gives keys to the front screen only, and those of the window to all but the editor', () => {
  useFileStore.setState(select('/a'));
  const editor = mount('editor', [logging('edit', { keys: ['X'] })]);
  const viewer = mount('viewer', [logging('view', { keys: ['X'] })]);
  // The editor is in front: X goes to it alone, and neither the rating key of the browser nor
  // Mod+F of the window gets through.
  expect(['x', '3', 'Mod+f'].map((keys) => press(keys))).toEqual([true, false, false]);
  editor.unmount();
  expect(['x', '3', 'Mod+f'].map((keys) => press(keys))).toEqual([true, false, true]);
  viewer.unmount();
  expect(['x', '3', 'Mod+f'].map((keys) => press(keys))).toEqual([false, true, true]);
  expect([editor.log, viewer.log]).toEqual([['edit'], ['view']]);
});

it('does not undo when there is nothing to redo', () => {
  const { log } = mount('editor', [
    logging('undo', { keys: ['Mod+Z'] }),
    logging('redo', { keys: ['Mod+Shift+Z'], applies: () => false }),
  ]);
  // When redo does not apply, the search must not drop Shift and end up at Mod+Z.
  press('Mod+Shift+z');
  expect(log).toEqual([]);
});

it('leaves to the system what the editor does not name, and to its text fields every key', () => {
  const { log } = mount('editor', [logging('copy', { keys: ['Mod+C'] })]);
  for (const keys of ['Mod+Shift+c', 'Mod+Alt+c']) expect(press(keys)).toBe(false);
  expect(press('Mod+c')).toBe(true);
  // Now the page counts as an element, and its `closest` answers to any selector that names a
  // textarea, as if the key were typed into a text field.
  vi.stubGlobal('Element', EventTarget);
  Object.assign(window.page, { closest: (selector: string) => selector.includes('textarea') || null });
  expect(press('Mod+c')).toBe(false);
  expect(log).toEqual(['copy']);
});

it.each<[end: string, act: (unmount: () => void) => unknown]>([
  ['the key goes up', () => press('Shift+F', { type: 'keyup' })],
  ['the window loses the focus', () => window.page.dispatchEvent(new Event('blur'))],
  ['the screen closes', (unmount) => unmount()],
])('a held command runs once and lasts until %s', (_end, act) => {
  const { log, unmount } = mount('editor', [
    logging('hold', { keys: ['F'], release: (log) => log.push('release') }),
    logging('nudge', { keys: ['D'], repeats: true }),
  ]);
  // The repeats of a held command are taken as well, though it does not run again; only `nudge`
  // does.
  for (const keys of ['f', 'd'])
    for (const repeat of [false, true]) expect(press(keys, { repeat })).toBe(true);
  press('d', { type: 'keyup' });
  // `splice` empties the log, so that what follows shows the release alone. Letting go of D has
  // not ended the hold on F.
  expect(log.splice(0)).toEqual(['hold', 'nudge', 'nudge']);
  act(unmount);
  // The end comes twice, but the command is released once.
  act(unmount);
  expect(log).toEqual(['release']);
});

it('hands a command the turn of its knob', () => {
  const { log } = mount('editor', [
    { id: 'turn', knobTurn: 'tint', run: (log, input) => log.push(input) },
    logging('reset', { knobPress: 'tint' }),
  ]);
  // Direction times ticks gives the delta: -1 × 3 = -3.
  window.push('onLoupedeckKnobDelta', {
    key: 'tint',
    direction: -1,
    ticks: 3,
    modifiers: { shiftKey: true },
  });
  window.push('onLoupedeckKnobPress', { key: 'tint' });
  expect(log).toEqual([{ delta: -3, modifiers: { shiftKey: true } }, 'reset']);
});
