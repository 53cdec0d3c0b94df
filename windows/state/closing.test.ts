/*
 * Plays the main process that closes a window: the tests push its request into an example window,
 * answer the questions in the dialog queue, and compare what the page reported and what was saved
 * or finished. Works and saves are registered in sets that outlive a test, so whatever a test
 * registers goes into `disposers`, which run after it. The `happened` list gives the order in
 * which work was finished and saves ran.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { dialogQueue } from '../dialogs/index.ts';
import { answerBeforeClose, closingState, finishBeforeClose, saveBeforeClose } from './closing.ts';
import { exampleWindow } from './testing/exampleWindow.ts';

/**
 * Answers for the dialog: `true` takes its action and gives the work up, `'other'` waits for the
 * work, and `false` has the window stay.
 */
const CLOSE_NOW = true;
const FINISH = 'other';
const ESCAPE = false;

let page: ReturnType<typeof exampleWindow>;
let happened: string[];
let disposers: (() => void)[];

beforeEach(() => {
  page = exampleWindow();
  happened = [];
  answerBeforeClose();
  // A slider that is moved after its edit was saved would be lost.
  const save = async () => happened.push(closingState.getState() === 'saving' ? 'saved' : 'saved too early');
  // This save resolves to the new length of the list, not to `'stay'`, so it lets the window
  // close.
  disposers = [saveBeforeClose(save)];
  return () => {
    for (const dispose of disposers) dispose();
    // Replaces the whole queue, because a question that a test leaves open would count as the
    // first one of the next test.
    dialogQueue.setState([], true);
  };
});

/**
 * What the page told the main process, in order: each state it reported, and `done` for the final
 * call. The request to close the companion is left out.
 */
const reports = () =>
  page.requests
    .filter(([name]) => name !== 'previewCloseCompanion')
    .map(([name, state]) => (name === 'previewBeforeCloseDone' ? 'done' : String(state)));

/** Work that goes on until it is finished. */
function begin(name: string): void {
  const end = finishBeforeClose({
    question: () => () => name,
    async finish() {
      happened.push(name);
      // Unregisters the work before `finish` resolves. Otherwise its question would still stand,
      // and the user would be asked about it again.
      end();
    },
  });
  disposers.push(end);
}

async function answer(given: boolean | string): Promise<void> {
  // Questions come one at a time, so the queue holds one entry when it is ready for an answer.
  await vi.waitFor(() => expect(dialogQueue.getState()).toHaveLength(1));
  dialogQueue.getState()[0]?.answer(given);
}

it.each([
  ['closes at once when nothing is going on', null, ['saved'], ['saving', 'done']],
  ['ends the work when the user wants that', CLOSE_NOW, ['saved'], ['waiting', 'saving', 'done']],
  ['finishes it first', FINISH, ['import', 'saved'], ['waiting', 'saving', 'done']],
  ['stays, and takes input, after Escape', ESCAPE, [], ['waiting', 'open']],
])('%s', async (_what, given, expected, reported) => {
  // Without work there is no question, so the page goes straight to `saving` and never reports
  // `waiting`.
  if (given !== null) begin('import');
  page.push('onPreviewBeforeClose', true);
  if (given !== null) await answer(given);
  await vi.waitFor(() => expect(reports()).toEqual(reported));
  expect([happened, closingState.getState()]).toEqual([expected, given === ESCAPE ? 'open' : 'saving']);
});

it('takes input again when it has saved, but stays with another window', async () => {
  page = exampleWindow({ previewCloseCompanion: () => false });
  // The handler from `beforeEach` listens to the window that has just been replaced, so the new
  // one needs its own.
  answerBeforeClose();
  page.push('onPreviewBeforeClose', true);
  await vi.waitFor(() => expect(reports()).toEqual(['saving', 'open']));
  expect(closingState.getState()).toBe('open');
});

it('asks again when it was called off, and about what was begun since', async () => {
  begin('export');
  page.push('onPreviewBeforeClose', true);
  await answer(ESCAPE);
  await vi.waitFor(() => expect(reports()).toContain('open'));
  page.push('onPreviewBeforeClose', true);
  await vi.waitFor(() => expect(dialogQueue.getState()).toHaveLength(1));
  // Begun while the question about the export is open, so it is missing from the round that is
  // being asked. The next round finds it, which is why two answers follow.
  begin('import');
  await answer(FINISH);
  await answer(FINISH);
  await vi.waitFor(() => expect(happened).toEqual(['export', 'import', 'saved']));
});

it('asks again what becomes of work that hangs', async () => {
  // Never resolves, so only another request to close can end the wait and bring the question back.
  const finish = () => new Promise(() => happened.push('hanging'));
  disposers.push(finishBeforeClose({ question: () => () => 'import', finish }));
  page.push('onPreviewBeforeClose', true);
  await answer(FINISH);
  await vi.waitFor(() => expect(happened).toEqual(['hanging']));
  page.push('onPreviewBeforeClose', true);
  await answer(CLOSE_NOW);
  await vi.waitFor(() => expect(reports()).toContain('done'));
});

it('asks about an export that a phone sends while the page saves', async () => {
  // Begins an export only while fewer than three things have happened. The first round of saves
  // makes one entry, so an export begins and is asked about. Finishing it makes two, the second
  // `saved` makes three, and no further export begins.
  disposers.push(saveBeforeClose(async () => happened.length < 3 && begin('export')));
  page.push('onPreviewBeforeClose', true);
  await answer(FINISH);
  await vi.waitFor(() => expect(reports()).toContain('done'));
  expect(happened).toEqual(['saved', 'export', 'saved']);
});

it('saves at once when the system ends, also over an open question', async () => {
  begin('export');
  page.push('onPreviewBeforeClose', true);
  await vi.waitFor(() => expect(dialogQueue.getState()).toHaveLength(1));
  // No time is left: the works are dropped and the open question is passed over, so the export is
  // not finished before the save.
  page.push('onPreviewBeforeClose', false);
  await vi.waitFor(() => expect(reports()).toEqual(['waiting', 'saving', 'done']));
  expect(happened).toEqual(['saved']);
});

it('tries every save, whatever fails, and those that they bring about', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  disposers.push(
    saveBeforeClose(() => {
      // Thrown before there is a promise. `saveAll` calls each save inside an async function,
      // which turns this into a rejection and lets the other saves run.
      throw new Error('disk full');
    }),
    saveBeforeClose(async () => {
      // Registered while a round is running, so it runs in the next round.
      disposers.push(saveBeforeClose(async () => void happened.push('pictures')));
    }),
  );
  page.push('onPreviewBeforeClose', true);
  await vi.waitFor(() => expect(reports()).toContain('done'));
  expect(happened).toEqual(['saved', 'pictures']);
});
