import type { VexaApi } from '../../bridge/contract/index.ts';

type Task = () => Promise<void>;

const questions = new Set<Task>();
const saves = new Set<Task>();

const registerIn = (tasks: Set<Task>) => (task: Task) => {
  tasks.add(task);
  return () => void tasks.delete(task);
};

/**
 * Registers what the user may want to wait for before the page closes. They can go on working meanwhile, so the saves
 * come after that. Returns a function that unregisters it.
 */
export const askBeforeClose = registerIn(questions);

/**
 * Registers a save to run before the page closes, which writes pending changes at once, those of a debounced save for
 * instance. Returns a function that unregisters it.
 */
export const saveBeforeClose = registerIn(saves);

type CloseBridge = Pick<VexaApi, 'onPreviewBeforeClose' | 'previewBeforeCloseDone'>;

/** Answers the shell, which asks before it closes a window and waits for a short while. */
export function answerBeforeClose({ onPreviewBeforeClose, previewBeforeCloseDone }: CloseBridge) {
  return onPreviewBeforeClose(async () => {
    await runAll(questions);
    // A save that fails may register itself or another for a second try.
    while (saves.size > 0) await runAll(saves);
    previewBeforeCloseDone();
  });
}

async function runAll(tasks: Set<Task>): Promise<void> {
  const registered = [...tasks];
  tasks.clear();
  const results = await Promise.allSettled(registered.map(async (task) => task()));
  for (const result of results) {
    if (result.status === 'rejected') console.error('[closing] Could not save:', result.reason);
  }
}
