import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { normalizeCustomTagSettings } from '../../common/library/customTags.ts';
import type { PreparedPreview } from '../../common/library/preview.ts';
import { keysOf } from '../commands/index.ts';
import { findKeyConflicts } from '../commands/testing/findKeyConflicts.ts';
import { useFileStore } from '../state/index.ts';
import { exampleFile, exampleWindow } from '../state/testing/exampleWindow.ts';
import { followShownStill } from './loading/followShownStill.ts';
import { leaveRemovedStill } from './loading/leaveRemovedStill.ts';
import { currentGeometry } from './stillGeometry.ts';
import { allViewerCommands, openEditor, runOnShownStill, viewerCommands } from './viewerCommands.ts';
import { useViewerStore } from './viewerStore.ts';
import { applyPreviewZoom, currentView, resetZoom, zoomToPercent } from './zoom/zoomActions.ts';

const files = [...'abcdefgh'].map((name) => exampleFile(`/${name}`));
const afPoint = { x: 4500, y: 1000, w: 300, h: 200, imgW: 6000, imgH: 4000, areaMode: '' };
const preview = {
  ok: true,
  version: '1',
  sourceOrientation: 1,
  pixelsUpright: true,
  displayWidth: 1620,
  displayHeight: 1080,
} as const;
const missing = { ok: false, failure: 'missing' } as const;

/** The names of the files whose pixels are in memory. */
const decoded = new Set<string>();
/** How long the main process takes for a file. */
let delays: Record<string, number>;
let isEjected: boolean;
let requests: unknown[][];
let stop: () => void;

class InstantWorker {
  onmessage = (_event: unknown) => {};
  terminate() {}
  postMessage(message: { source: string } | { levels: [{ name: string }] }) {
    if ('levels' in message) return void decoded.delete(message.levels[0].name);
    const name = /%2F(\w)/.exec(message.source)?.[1] ?? '';
    decoded.add(name);
    this.onmessage({ data: { levels: [{ name, width: 1620, height: 1080 }] } });
  }
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('Worker', InstantWorker);
  vi.spyOn(console, 'log').mockImplementation(() => {});
  delays = {};
  isEjected = false;
  ({ requests } = exampleWindow({
    preparePreview: (path: string) =>
      new Promise<PreparedPreview>((resolve) =>
        setTimeout(resolve, delays[path] ?? 10, isEjected ? missing : preview),
      ),
    getMetadata: () => ({ resolution: '6000x4000', orientation: 1, afPoint }),
    editParamsGet: () => null,
    openNativeVideoPlayer: () => ({ success: true }),
  }));
  useFileStore.setState({ ...useFileStore.getInitialState(), files, initialPreviewZoomMode: 'fixed' });
  stop = followShownStill();
  useViewerStore.setState({ area: { w: 1064, h: 1096 }, pixelRatio: 2 });
});
afterEach(() => {
  stop();
  decoded.clear();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function show(stillPreviewPath: string | null, forMs = 200): Promise<void> {
  useFileStore.setState({ stillPreviewPath });
  await vi.advanceTimersByTimeAsync(forMs);
}
const shown = () => useViewerStore.getState().still;
const fetched = () => requests.flatMap(([name, path]) => (name === 'preparePreview' ? [path] : []));

it('never shows a late answer under another name', async () => {
  delays = { '/a': 500, '/e': 5000 };
  await show('/a');
  await show('/e', 1000);
  expect(shown()).toEqual({ path: '/e', sourcePath: '/e' });
  await vi.advanceTimersByTimeAsync(5000);
  expect(shown()?.picture?.levels).toMatchObject([{ name: 'e' }]);
});

it('gives up after 30 seconds, and still shows a picture that comes later', async () => {
  delays = { '/a': 31_000 };
  await show('/a', 30_000);
  expect(shown()?.failure).toBe('slow');
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown()).toMatchObject({ failure: undefined, picture: expect.anything() });
});

it('fetches only where a held key stops, then the neighbours, and frees all else', async () => {
  await show('/a');
  for (const path of ['/b', '/c', '/d', '/e', '/f', '/g']) await show(path, 33);
  await vi.advanceTimersByTimeAsync(1000);
  expect(fetched()).toEqual(['/a', '/b', '/g', '/h', '/f']);
  expect([...decoded].sort()).toEqual(['f', 'g', 'h']);
  await show('/h', 0);
  expect(shown()?.picture).toBeDefined();
  await show(null);
  expect(decoded.size).toBe(0);
});

it('goes on when the shown still leaves the library, and closes after the last', async () => {
  const end = leaveRemovedStill();
  const { removeFiles, addFiles } = useFileStore.getState();
  useFileStore.setState({ files: [], filePathIndex: new Map() });
  addFiles(files);
  await show('/c');
  removeFiles(['/a', '/h']);
  expect(useFileStore.getState().stillPreviewPath).toBe('/c');
  removeFiles(['/b', '/c', '/d']);
  await vi.advanceTimersByTimeAsync(0);
  expect(useFileStore.getState()).toMatchObject({ stillPreviewPath: '/e', selectedFile: files[4] });
  removeFiles(['/e', '/f', '/g']);
  await vi.advanceTimersByTimeAsync(0);
  expect(useFileStore.getState().stillPreviewPath).toBeNull();
  end();
});

it('goes on beside a still that a filter has hidden, and keeps the last one in the preview window', async () => {
  vi.stubGlobal('location', new URL('kivoma-app://app/preview.html'));
  const end = leaveRemovedStill();
  const { removeFiles, addFiles, setFileRating, setRatingFilter } = useFileStore.getState();
  useFileStore.setState({ files: [], filePathIndex: new Map(), trashMode: false });
  addFiles(files);
  setRatingFilter({ mode: 'unrated', value: 0 });
  await show('/d');
  setFileRating(['/d'], 3);
  removeFiles(['/d']);
  await vi.advanceTimersByTimeAsync(200);
  expect(useFileStore.getState().stillPreviewPath).toBe('/e');
  runOnShownStill(viewerCommands.edit);
  removeFiles(files.map(({ filePath }) => filePath));
  await vi.advanceTimersByTimeAsync(200);
  expect(shown()).toMatchObject({ path: '/e', picture: expect.anything() });
  runOnShownStill(viewerCommands.edit);
  expect(useViewerStore.getState().isEditing).toBe(false);
  setFileRating(['/e'], 4);
  removeFiles(['/e']);
  expect(useFileStore.getState().fileRatings.get('/e')).toBe(4);
  addFiles(files.slice(4, 5));
  runOnShownStill(viewerCommands.edit);
  expect(useViewerStore.getState().isEditing).toBe(true);
  await show(null);
  end();
});

it('frees its pictures for the editor, and asks for a new one afterwards', async () => {
  await show('/a');
  useViewerStore.setState({ isEditing: true });
  await vi.advanceTimersByTimeAsync(200);
  expect([decoded.size, shown()?.preview?.src]).toEqual([0, expect.stringContaining('%2Fa')]);
  useViewerStore.setState({ isEditing: false });
  await vi.advanceTimersByTimeAsync(100);
  expect([fetched(), [...decoded]]).toEqual([['/a', '/a'], ['a']]);
});

it('shows the original of a still whose edit has gone, and takes its mark away', async () => {
  useFileStore.getState().addEditedFilePath('/a');
  await show('/a');
  expect(shown()?.picture?.levels).toMatchObject([{ name: 'a' }]);
  expect(useFileStore.getState().editedFilePaths.size).toBe(0);
});

it('shows a still as soon as its card is back, and asks anew in a viewer that is opened again', async () => {
  isEjected = true;
  await show('/a');
  expect(shown()?.failure).toBe('missing');
  isEjected = false;
  useFileStore.setState(({ folderOnlineStatus }) => ({
    folderOnlineStatus: folderOnlineStatus.with([['/', true]]),
  }));
  await vi.advanceTimersByTimeAsync(50);
  expect(shown()).toMatchObject({ failure: undefined, picture: expect.anything() });
  await show(null);
  await show('/a');
  expect(fetched()).toEqual(['/a', '/a', '/a']);
});

it('steps onto a clip by opening the player, and edits none that was picked in the filmstrip', async () => {
  useFileStore.setState({ files: [exampleFile('/a'), { ...exampleFile('/b'), mediaType: 'movie' }] });
  await show('/b');
  openEditor();
  expect(useViewerStore.getState().isEditing).toBe(false);

  await show('/a');
  runOnShownStill(viewerCommands.next);
  await vi.advanceTimersByTimeAsync(0);
  expect([shown(), useFileStore.getState().videoPlayerActive]).toEqual([undefined, true]);
});

it('measures the zoom against the original, and carries it over until it is reset', async () => {
  await show('/a');
  expect(currentGeometry()).toMatchObject({ fitPercent: expect.closeTo(33.33), differsFromReference: true });
  zoomToPercent(100, { x: 0, y: 0.5 });
  expect(currentView()).toEqual({ zoom: expect.closeTo(3), pan: { x: expect.closeTo(1500), y: 0 } });
  applyPreviewZoom(60);
  expect(currentView()).toEqual({ zoom: 20, pan: { x: expect.closeTo(10_000), y: 0 } });

  useFileStore.setState({ centerOnAfPoint: true, initialPreviewZoomMode: 'slider' });
  zoomToPercent(200, { x: 0, y: 0.5 });
  await vi.advanceTimersByTimeAsync(200);
  expect(useFileStore.getState().initialPreviewZoomPercent).toBe(200);
  useFileStore.setState({ initialPreviewZoomPercent: 100 });
  await show('/b');
  expect(currentView()).toEqual({
    zoom: expect.closeTo(6),
    pan: { x: expect.closeTo(-1500), y: expect.closeTo(1000) },
  });
  resetZoom();
  expect(currentView().zoom).toBeCloseTo(3);
});

it('no two commands claim one key', () => expect(findKeyConflicts(allViewerCommands)).toEqual([]));

it.each([
  ['3 3', false, { stars: undefined }],
  ['rate-3 rate-3', false, { stars: 3 }],
  ['5 rating-increase', false, { stars: 5 }],
  ['Shift+Q', false, { label: 1 }],
  ['label-red label-red', false, { label: undefined }],
  ['Mod+1', false, { stars: undefined, tags: ['first'] }],
  ['1 Mod+2', true, { stars: 2, tags: ['first'] }],
])('marks the shown still alone after %s', async (inputs, numberShortcutSwapEnabled, expected) => {
  const tags = [{ id: 'first', code: 'A' }];
  const customTagSettings = normalizeCustomTagSettings({ enabled: true, numberShortcutSwapEnabled, tags });
  useFileStore.setState({ customTagSettings, stillPreviewPath: '/a', selectedFiles: new Set(['/b', '/c']) });
  for (const input of inputs.split(' '))
    for (const command of allViewerCommands)
      if (command.controllerName === input || keysOf(command, customTagSettings).includes(input))
        runOnShownStill(command);

  const { fileRatings, fileColorLabels, fileCustomTags } = useFileStore.getState();
  expect({
    stars: fileRatings.get('/a'),
    label: fileColorLabels.get('/a'),
    tags: fileCustomTags.get('/a'),
  }).toMatchObject(expected);
  expect(fileRatings.has('/b')).toBe(false);
});
