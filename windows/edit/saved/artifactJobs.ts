/** The jobs that make the preview and the thumbnail of a saved edit. Those of one still never overlap. */
import { union, without } from 'es-toolkit';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';
import { isSecondaryWindow, saveBeforeClose } from '../../state/index.ts';
import { storedPreference } from './editorPreferences.ts';

export type Effect = () => unknown;

/** Saves often follow each other closely, and a job may be a whole decode. */
const DEFERRAL_MS = 350;
/** Phones wait for the hidden editor, which draws nothing for them meanwhile. */
const HIDDEN_DEFERRAL_MS = 2000;

const pending = new Map<string, Effect>();
/** The stills of the jobs in all windows. When a window closes before a job is done, the main window does it. */
const undrawn = storedPreference<readonly string[]>(
  'kivoma-undrawn-edits',
  (text) => JSON.parse(text ?? '[]'),
  JSON.stringify,
);
export const undrawnEdits = undrawn.read;
const forgetUndrawn = (filePath: string) => undrawn.write(without(undrawn.read(), filePath));

/** The end of the last job that was begun for each still. */
const running = new Map<string, Promise<unknown>>();
let timer: ReturnType<typeof setTimeout> | undefined;

/** Runs a job when the still's earlier jobs have ended. Rejects when the job fails. */
export async function runArtifactJob(filePath: string, job: Effect): Promise<void> {
  const result = Promise.resolve(running.get(filePath)).then(job);
  const end = Promise.allSettled([result]);
  running.set(filePath, end);
  await end;
  if (running.get(filePath) === end) running.delete(filePath);
  await result;
}

/** The edit is stored whatever becomes of its pictures, so a failure is only logged. */
export function syncArtifactsNow(filePath: string, job: Effect = () => {}): Promise<void> {
  return runArtifactJob(filePath, job).catch((error) =>
    console.warn('[editState] deferred artifact sync failed', filePath, error),
  );
}

/** Takes the place of a job that still waits for the same still. */
export function scheduleDeferredArtifactJob(filePath: string, job: Effect | undefined): void {
  if (!job) return;
  pending.delete(filePath);
  pending.set(filePath, job);
  undrawn.write(union(undrawn.read(), [filePath]));
  restartTimer();
  saveBeforeClose(finishAllJobs);
}

export function cancelDeferredArtifactJob(filePath: string): void {
  pending.delete(filePath);
  forgetUndrawn(filePath);
}

/** Runs the waiting job of a still now. Answers when its pictures are done, also those of a job that had begun. */
export async function flushDeferredArtifacts(filePath: string): Promise<void> {
  const job = pending.get(filePath);
  pending.delete(filePath);
  // A still with which the main window crashes is not tried again after each start.
  if (!isSecondaryWindow()) forgetUndrawn(filePath);
  await syncArtifactsNow(filePath, job);
  if (!pending.has(filePath)) forgetUndrawn(filePath);
}

/**
 * To be called before work that must not wait for pictures of earlier edits. These are made after a pause in such work.
 */
export function postponeArtifactJobs(): void {
  if (pending.size > 0) restartTimer();
}

function restartTimer(): void {
  clearTimeout(timer);
  timer = setTimeout(drain, isRemoteEditWorkerWindow() ? HIDDEN_DEFERRAL_MS : DEFERRAL_MS);
}

async function drain(): Promise<void> {
  const ownTimer = timer;
  for (const filePath of [...pending.keys()]) {
    if (timer !== ownTimer) return;
    await flushDeferredArtifacts(filePath);
  }
}

async function finishAllJobs(): Promise<void> {
  clearTimeout(timer);
  for (const filePath of [...pending.keys()]) await flushDeferredArtifacts(filePath);
  await Promise.all(running.values());
}
