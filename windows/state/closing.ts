/**
 * How a window closes, because its user wants that or quits. The main process asks the page, which reports how far it is:
 *
 *     open ── asked to close ──▶ waiting ──▶ saving ──▶ closed
 *      ▲                            │          │
 *      └──── its user has it stay ──┴──────────┘
 *
 * - Waiting: work is under way that would end with the window. Its user says what becomes of that, and can go on working
 *   meanwhile. What they begin then is asked about, too.
 * - Saving: the page takes no more input, and stores what is open. The main process allows a limited time for it.
 *
 * When the system ends, nobody may have time to answer, so the page saves at once.
 */
import { createStore } from 'zustand/vanilla';
import type { VexaApi } from '../../bridge/contract/index.ts';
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

/** Whether the page takes no more input. */
export const isSavingToClose = createStore(() => false);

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

type CloseBridge = Pick<VexaApi, 'onPreviewBeforeClose' | 'previewBeforeCloseDone' | 'previewBeforeCloseIs'>;

/** Answers the main process, which asks before it closes a window. */
export function answerBeforeClose(bridge: CloseBridge): () => void {
  const systemEnd = Promise.withResolvers<true>();
  let isUnderWay = false;
  return bridge.onPreviewBeforeClose(async (hasTime) => {
    if (!hasTime) systemEnd.resolve(true);
    if (isUnderWay) return;
    isUnderWay = true;
    const mayClose = await Promise.race([systemEnd.promise, settleWork(bridge)]);
    if (mayClose && (await saveAll(bridge))) return bridge.previewBeforeCloseDone();
    bridge.previewBeforeCloseIs('open');
    isUnderWay = false;
  });
}

/** Answers false when the user has the window stay. */
async function settleWork({ previewBeforeCloseIs }: CloseBridge): Promise<boolean> {
  const abandoned = new Set<Work>();
  for (;;) {
    const underWay = [...works].filter((work) => !abandoned.has(work) && work.question());
    if (underWay.length === 0) return true;
    previewBeforeCloseIs('waiting');
    const finishing: Promise<unknown>[] = [];
    for (const work of underWay) {
      const text = work.question();
      if (!text) continue;
      const answer = await showChoice({
        text,
        action: 'common.closeNow',
        otherAction: 'common.finishFirst',
        isIrreversible: true,
      });
      if (!answer) return false;
      if (answer === 'other') finishing.push(work.finish());
      else abandoned.add(work);
    }
    await Promise.allSettled(finishing);
  }
}

/** Answers false when the user has the window stay. */
async function saveAll({ previewBeforeCloseIs }: CloseBridge): Promise<boolean> {
  previewBeforeCloseIs('saving');
  isSavingToClose.setState(true, true);
  // What the user has changed until the page shows that is still saved.
  await Promise.resolve();
  // A save can bring about others, such as that of its pictures, or its second try.
  for (let round = new Set(saves); round.size > 0; round = latestSaves) {
    latestSaves = new Set();
    const results = await Promise.allSettled(Array.from(round, async (save) => save()));
    for (const result of results)
      if (result.status === 'rejected') console.error('[closing] Could not save:', result.reason);
    if (results.some((result) => result.status === 'fulfilled' && result.value === 'stay')) {
      isSavingToClose.setState(false, true);
      return false;
    }
  }
  return true;
}

/** For a save that fails while the window closes. */
export async function askWhileSaving(options: ChoiceOptions): Promise<'action' | 'other' | null> {
  window.vexaAPI.previewBeforeCloseIs('waiting');
  const answer = await showChoice(options);
  window.vexaAPI.previewBeforeCloseIs('saving');
  return answer;
}
