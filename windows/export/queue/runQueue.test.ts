/*
 * Runs the real export queue and store against an example window, with only the export of a single
 * item replaced. Before each test, `followExportQueue` subscribes to the store, so queueing items
 * is enough to start a run. The replaced export writes a line into `exported` and then plays what
 * the test has put into `during`, which is how a test acts in the middle of a run. Tests wait
 * until the store is idle and compare the lines, the failure boxes and the selection.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DEFAULT_RAW_SETTINGS } from '../../../common/decoding/rawSettings.ts';
import { DEFAULT_EXPORT_SETTINGS } from '../../../common/export/exportSettings.ts';
import { dialogQueue } from '../../dialogs/index.ts';
import { answerBeforeClose, saveBeforeClose, useFileStore } from '../../state/index.ts';
import { exampleFile, exampleWindow } from '../../state/testing/exampleWindow.ts';
import { type ExportedItem, runQueuedExport } from '../item/exportItem.ts';
import { followExportQueue } from './followExportQueue.ts';

// Vitest lifts this call above the imports, so the queue's own import gets the mock as well.
vi.mock('../item/exportItem.ts', () => ({ runQueuedExport: vi.fn() }));

const store = () => useFileStore.getState();
const stored = new Map<string, string>();
const session = new Map<string, string>();
const chooseFolder = vi.fn<() => string | null>();
const showFailure = vi.fn<(box: { detail: string; buttons: string[] }) => number>();
/** For an item by its name: what happens while it is exported, or what its export gives. Each holds for one export. */
let during: Record<string, (() => void) | ExportedItem>;
/** A line for each exported item: its name, its run, its place in the run and its folder. */
let exported: string[];
let main: ReturnType<typeof exampleWindow>;
let stop: () => void;

/**
 * Serves both as an item's event and as the folder dialog's answer.
 */
const fail = () => {
  throw new Error('disk full');
};
const toFolder = (outputDir: string) => ({ ...DEFAULT_EXPORT_SETTINGS, outputDir });
/**
 * One list for each failure box, with an entry for each failed item. The last paragraph of the box
 * is cut off, as it names no item.
 */
const warnings = () => showFailure.mock.calls.map(([{ detail }]) => detail.split('\n\n').slice(0, -1));
/**
 * An empty queue alone would not do: the item being exported has already left it, so the last one
 * could still be running.
 */
const idle = () =>
  vi.waitFor(() =>
    expect(store()).toMatchObject({
      exportQueue: [],
      exportQueueProcessing: false,
      exportQueueProgress: null,
    }),
  );

async function exportAll(names: string): Promise<void> {
  // Spreading the string makes each letter an item: 'ab' queues 'a' and 'b'. No settings are
  // passed, so the stored ones apply.
  store().enqueueExport([...names]);
  await idle();
}

beforeEach(() => {
  [during, exported] = [{}, []];
  // Counts from 1 again in each test, which lets the expected lines name their runs.
  let runId = 0;
  stored.clear();
  session.clear();
  // With a folder remembered, no run has to ask for one. The test of the missing folder clears
  // this.
  stored.set('kivoma-export-last-dir', '/out');
  chooseFolder.mockReset();
  // The answer is the index of a button: 0 is Close, and a test that wants a retry answers 1 once.
  showFailure.mockReset().mockReturnValue(0);
  main = exampleWindow({
    exportGetSettings: () => null,
    exportSetSettings: () => ({ ok: true }),
    exportResetOverwritePolicy: () => ++runId,
    rawGetSettings: () => DEFAULT_RAW_SETTINGS,
    editmodeInstalledEngines: () => ({ nikonSdk: false, appleRaw: false }),
    exportChooseOutputDir: chooseFolder,
    exportShowFailure: showFailure,
  });
  // A notice has no answer to wait for.
  Object.assign(main.page.vexaAPI, { editmodePrefetchDecode() {} });
  // A Map's methods need their Map as `this`, hence the binding.
  vi.stubGlobal('localStorage', { getItem: stored.get.bind(stored), setItem: stored.set.bind(stored) });
  vi.stubGlobal('sessionStorage', {
    getItem: session.get.bind(session),
    setItem: session.set.bind(session),
    removeItem: session.delete.bind(session),
  });
  vi.stubGlobal('document', { documentElement: { lang: 'en' } });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The line is written before anything happens, so items that fail or cancel are listed too. The
  // event is deleted before it is played, which lets a retried item succeed.
  vi.mocked(runQueuedExport).mockImplementation(async (name, { outputDir }, run) => {
    const { current, total } = store().exportQueueProgress ?? {};
    exported.push(`${name} run ${run.runId} ${current}/${total} ${outputDir}`);
    const happen = during[name];
    delete during[name];
    if (typeof happen === 'object') return happen;
    happen?.();
    return { result: 'done' };
  });
  // Must come last: it reads the settings and reports unfinished exports at once, and for that the
  // window and its storage have to be in place.
  stop = followExportQueue();
});

afterEach(() => {
  // Ends the subscriptions while the stubbed globals are still there.
  stop();
  vi.unstubAllGlobals();
});

it('leaves what is queued meanwhile to a run of its own, with fresh settings', async () => {
  // While 'a' is exported, 'b' still waits with its old folder and keeps it. In the second run 'b'
  // was queued twice: it is exported once, in its first place, with the later settings.
  during.a = () => {
    stored.set('kivoma-export-last-dir', '/new');
    store().enqueueExport(['a', 'b']);
    main.push('onExportEnqueueFromSecondary', { filePaths: ['b', 'c'], settings: toFolder('/phone') });
  };
  await exportAll('ab');
  expect(exported).toEqual([
    'a run 1 1/2 /out',
    'b run 1 2/2 /out',
    'a run 2 1/3 /new',
    'b run 2 2/3 /phone',
    'c run 2 3/3 /phone',
  ]);
});

// The expected letters are the first run 'abc', the retry of 'b', and the 's' of 'saved'. So
// closing waits for the retry as well, and saving comes after all exports.
it('asks a window that closes whether to finish first, and saves what was changed until then', async () => {
  answerBeforeClose();
  saveBeforeClose(async () => void exported.push('saved'));
  const isClosed = () => main.requests.some(([name]) => name === 'previewBeforeCloseDone');
  during.a = () => main.push('onPreviewBeforeClose', true);
  during.b = () => {
    expect(isClosed()).toBe(false);
    // The question came up while 'a' was exported. This answer lets the exports go on, and the
    // failure right after it gives the run something to retry.
    dialogQueue.getState()[0]?.answer('other');
    fail();
  };
  showFailure.mockReturnValueOnce(1);
  await exportAll('abc');
  await vi.waitFor(() => expect(isClosed()).toBe(true));
  expect(exported.map(([name]) => name).join('')).toBe('abcbs');
});

it.each<[string, (typeof during)[string]]>([
  ['the status bar', () => store().cancelExportQueue()],
  ['the question about an existing file', { result: 'cancelled' }],
])('stops between items when cancelled in %s, and still shows what had failed', async (_where, cancel) => {
  during = { a: fail, b: cancel };
  useFileStore.setState({ files: [exampleFile('a')] });
  // 'c' and 'd' are never exported, and being cancelled doesn't make them failures: only 'a' is
  // shown and selected.
  await exportAll('abcd');
  expect(exported).toHaveLength(2);
  expect(warnings()).toEqual([['a: disk full']]);
  expect([...store().selectedFiles]).toEqual(['a']);
});

it('selects the photos that failed, and none that the list does not show', async () => {
  during = { a: fail, b: fail, c: fail };
  // 'a' failed but is not in the list, and 'd' is in the list but didn't fail. That leaves 'b' and
  // 'c', with the first of them as the selected file.
  useFileStore.setState({ files: [exampleFile('b'), exampleFile('c'), exampleFile('d')] });
  await exportAll('abcd');
  expect(store()).toMatchObject({ selectedFile: { filePath: 'b' }, selectedFiles: new Set(['b', 'c']) });
});

it('exports what is queued after a cancel, and nothing that was cancelled', async () => {
  // The order matters: cancelling drops 'b' and 'c', and 'd' is queued only afterwards.
  during.a = () => {
    store().cancelExportQueue();
    store().enqueueExport(['d']);
  };
  await exportAll('abc');
  expect(exported.map(([name]) => name)).toEqual(['a', 'd']);
});

it('retries with the settings that an item had, also after a cancel', async () => {
  // The cancel at 'b' drops 'c', yet the failure box still comes and its retry sends 'a' to its
  // own folder, not to the stored one.
  during = { a: fail, b: () => store().cancelExportQueue() };
  showFailure.mockReturnValueOnce(1);
  store().enqueueExport(['a'], toFolder('/phone'));
  await exportAll('bc');
  expect(exported).toEqual(['a run 1 1/3 /phone', 'b run 1 2/3 /out', 'a run 2 1/1 /phone']);
});

it('tells the page that follows a crash what was not exported, and exports it at a retry', async () => {
  let atCrash: [string, string][] = [];
  during.b = fail;
  during.c = () => {
    // At this moment 'b' has failed, 'c' is being exported and 'd' waits. The copy is what a page
    // would leave behind if it stopped here.
    atCrash = [...session];
  };
  await exportAll('abcd');
  expect(session.size).toBe(0);

  // Puts the copy back and starts anew, as a reloaded page would. Four lines are there from the
  // first run, and the retry of 'b', 'c' and 'd' makes seven.
  for (const [key, value] of atCrash) session.set(key, value);
  showFailure.mockReturnValueOnce(1);
  stop();
  stop = followExportQueue();
  await vi.waitFor(() => expect(exported).toHaveLength(7));
  const cutOff = expect.stringContaining('stopped working');
  expect(warnings()).toEqual([['b: disk full'], ['b: disk full', cutOff, cutOff]]);
  expect(exported.slice(4).map(([name]) => name)).toEqual(['b', 'c', 'd']);
  await idle();
});

it('asks once for a missing folder, and stores it', async () => {
  stored.clear();
  // Answers only once, so a second question would get no folder and 'b' would not reach '/chosen'.
  chooseFolder.mockReturnValueOnce('/chosen');
  await exportAll('ab');
  expect(exported).toEqual(['a run 1 1/2 /chosen', 'b run 1 2/2 /chosen']);
  expect(stored.get('kivoma-export-last-dir')).toBe('/chosen');
});

// 'a' is exported and fails before the dialog comes up for 'b'. A dismissed dialog ends the run
// without counting 'b' and 'c' as failed; a dialog that throws adds both to the list, and the box
// then offers no retry.
it.each([
  ['is dismissed', () => null, [['a: disk full']], ['Close', 'Retry']],
  ['fails', fail, [['a: disk full', 'b: Error: disk full', 'c: Error: disk full']], ['Close']],
])('ends the run and loses no failure when the folder dialog %s', async (_how, answer, shown, buttons) => {
  during.a = fail;
  chooseFolder.mockImplementation(answer);
  store().enqueueExport(['a']);
  store().enqueueExport(['b'], toFolder(''));
  await exportAll('c');
  expect(warnings()).toEqual(shown);
  expect(showFailure.mock.lastCall?.[0].buttons).toEqual(buttons);
  // A later run must work as usual, so the ended one has left nothing behind in the queue.
  await exportAll('d');
  expect(exported).toEqual(['a run 1 1/3 /out', 'd run 2 1/1 /out']);
});

it('names the files that were written from their embedded JPEG', async () => {
  during.a = { result: 'done', isFromEmbeddedJpeg: true };
  // A skipped item wrote no file, so it is not named even though its picture came from the
  // embedded JPEG.
  during.b = { result: 'skipped', isFromEmbeddedJpeg: true };
  await exportAll('abc');
  expect(dialogQueue.getState()).toMatchObject([{ files: [{ fileName: 'a' }] }]);
});
