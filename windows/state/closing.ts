/**
 * How a window closes, because its user wants that or quits. The main process asks the page, which reports how far it is:
 *
 *     open ── asked to close ──▶ waiting ──▶ saving ──▶ closed
 *      ▲                            │          │
 *      └──── its user has it stay ──┴──────────┘
 *
 * - Waiting: work is under way that would end with the window. Its user says what becomes of that, and can go on working
 *   meanwhile. What they begin then is asked about, too. Whoever closes the window or quits again is asked again.
 * - Saving: the page takes no more input, and stores what is open. The main process allows a limited time for it. It then
 *   closes the second window before the main one, whose page waits for that in this state.
 *
 * When the system ends, nobody may have time to answer, so the page saves at once.
 */
import { createStore } from 'zustand/vanilla';
import type { ClosingState } from '../../common/shell/previewWindow.ts';
import { type ChoiceOptions, type DialogText, showChoice } from '../dialogs/index.ts';

interface Work {
  /** Says what would be missing if the window closed now; null when nothing is going on. */
  question: () => DialogText | null;
  /** Resolves when the window may close. */
  finish: () => Promise<unknown>;
}

/** Answers "stay" when the user wants to keep the window. */
type Save = () => Promise<unknown>;

const works = new Set<Work>();
const saves = new Set<Save>();
/** The saves that were registered since the last ones were begun. */
let latestSaves = new Set<Save>();

/** How far the page is. While it saves, it takes no more input. */
export const closingState = createStore<ClosingState>(() => 'open');

/** For work that ends with this window: whoever closes it or quits says whether to wait. Returns what unregisters it. */
export function finishBeforeClose(work: Work): () => void {
  works.add(work);
  return () => void works.delete(work);
}

/**
 * Registers a save to run before the page closes, which writes pending changes at once, those of a debounced save for
 * instance. Returns a function that unregisters it.
 */
export function saveBeforeClose(save: Save): () => void {
  saves.add(save);
  latestSaves.add(save);
  return () => {
    saves.delete(save);
    latestSaves.delete(save);
  };
}

/** Answers the main process, which asks before it closes a window, and again when its user does. */
export function answerBeforeClose(): () => void {
  const systemEnd = Promise.withResolvers<true>();
  let isSystemEnding = false;
  return window.vexaAPI.onPreviewBeforeClose(async (hasTime) => {
    const state = closingState.getState();
    // The main process brings the window forward again.
    if (hasTime && state === 'waiting') report(state);
    if (!hasTime) {
      isSystemEnding = true;
      works.clear();
      systemEnd.resolve(true);
    }
    if (state !== 'open') return;
    const abandoned = new Set<Work>();
    do {
      const isSettled = await Promise.race([systemEnd.promise, settleWork(abandoned)]);
      if (!isSettled || !(await saveAll()) || !(await window.vexaAPI.previewCloseCompanion()))
        return report('open');
      // A phone can send an export while the page saves.
    } while (!isSystemEnding && findUnsettled(abandoned).length > 0);
    window.vexaAPI.previewBeforeCloseDone();
  });
}

function report(state: ClosingState): void {
  closingState.setState(state, true);
  window.vexaAPI.previewBeforeCloseIs(state);
}

const findUnsettled = (abandoned: ReadonlySet<Work>) =>
  [...works].filter((work) => !abandoned.has(work) && work.question());

/** Answers false when the user has the window stay. */
async function settleWork(abandoned: Set<Work>): Promise<boolean> {
  const finishing = new Map<Work, Promise<unknown>>();
  for (;;) {
    const unsettled = findUnsettled(abandoned);
    if (unsettled.length === 0 && finishing.size === 0) return true;
    report('waiting');
    for (const work of unsettled) {
      const answer = await askAbout(work);
      if (!answer) return false;
      finishing.delete(work);
      if (answer === 'other') finishing.set(work, work.finish());
      else abandoned.add(work);
    }
    // When the user closes the window again, ask again: the work may never end, and they may want to give it up.
    const areAllFinished = Promise.allSettled(finishing.values()).then(() => true);
    if (await Promise.race([areAllFinished, nextRequest()])) finishing.clear();
  }
}

/**
 * There is no question about work that has just ended. Its `finish` is still waited for: the user may not have read its
 * report yet.
 */
async function askAbout({ question }: Work): Promise<'action' | 'other' | null> {
  const text = question();
  if (!text) return 'other';
  return showChoice({
    text,
    action: 'common.closeNow',
    otherAction: 'common.finishFirst',
    isIrreversible: true,
  });
}

function nextRequest(): Promise<false> {
  return new Promise((resolve) => {
    const stop = window.vexaAPI.onPreviewBeforeClose((hasTime) => {
      stop();
      if (hasTime) resolve(false);
    });
  });
}

/** Answers false when the user has the window stay. */
async function saveAll(): Promise<boolean> {
  report('saving');
  // Wait until the page refuses input, so that the user's last change is saved too.
  await Promise.resolve();
  // A save can bring about others, such as that of its pictures, or its second try.
  for (let round = new Set(saves); round.size > 0; round = latestSaves) {
    latestSaves = new Set();
    const results = await Promise.allSettled(Array.from(round, async (save) => save()));
    for (const result of results)
      if (result.status === 'rejected') console.error('[closing] Could not save:', result.reason);
    if (results.some((result) => result.status === 'fulfilled' && result.value === 'stay')) return false;
  }
  return true;
}

/** For a save that fails while the window closes. */
export async function askWhileSaving(options: ChoiceOptions): Promise<'action' | 'other' | null> {
  report('waiting');
  const answer = await showChoice(options);
  report('saving');
  return answer;
}
