// The hidden editor that carries out what phones ask for. There is one for all phones. It gets one control at a time,
// so it has finished with a file before it is pointed at the next, however long it takes to open one.
import { type Page, sendTo } from '../../../bridge/main/index.ts';
import { withTimeLimit } from '../../../common/base/withTimeLimit.ts';
import type { RemoteWebControl } from '../../../common/remote/remoteWeb.ts';
import type { NewPaths } from '../listing/fileIds.ts';
import { connectedPhones } from '../phones.ts';
import { storePhoneEdits } from './commits.ts';
import {
  addJob,
  changedFiles,
  dropViewsOfLeftFiles,
  filesToGiveUp,
  followInJobs,
  forgetAllJobs,
  giveUpSaves,
  isSaveAwaited,
  jobInHand,
  nextJob,
  noteDone,
  takeBackFromWorker,
  takeInHand,
} from './jobs.ts';

export interface WorkerWindow {
  readonly page: Page;
  destroy(): void;
}

/** `onGone` is called when the window has closed, or its page has failed to load or died. */
export type OpenWorkerWindow = (filePath: string, onGone: () => void) => WorkerWindow;

/** A worker that takes longer to start, or over one control, is taken for dead. */
const ANSWER_LIMIT_MS = 60_000;
/** Less than the time that a quit gives the server to stop. */
const SAVING_LIMIT_MS = 4000;

interface Worker {
  window: WorkerWindow;
  filePath: string;
  /** Runs while the worker is busy. */
  watchdog: NodeJS.Timeout | undefined;
  hasWorked?: boolean;
  /** Whether it was asked to show phones the result of all that it has done in its file. */
  hasShownResult?: boolean;
}

let openWindow: OpenWorkerWindow | undefined;
let worker: Worker | undefined;

/**
 * Lets messages from phones start a hidden editor, until `closeRemoteEditWorker` is called. A message that is still
 * being handled then starts none.
 */
export function allowRemoteEditWorker(open: OpenWorkerWindow): void {
  openWindow = open;
}

export const isWorkerPage = (page: Page) => page === worker?.window.page;

export function showFileInWorker(filePath: string, device: string): void {
  dropViewsOfLeftFiles();
  sendRemoteEditWorkerControl({ filePath, action: 'show-file', seq: Date.now() }, device);
}

/**
 * Has the hidden editor open a still whose edit has changed, so that phones get its new picture. If the still is
 * already open there, the hidden editor sends the new picture by itself.
 */
export function showInWorkerAgain(filePath: string): void {
  if (worker?.filePath !== filePath)
    sendRemoteEditWorkerControl({ filePath, action: 'show-file', seq: Date.now() }, '');
}

/** Answers false when the device has asked for more than can be done for it. `answers` is explained in `Job`. */
export function sendRemoteEditWorkerControl(
  control: RemoteWebControl,
  device: string,
  answers?: Map<string, () => void>,
): boolean {
  if (!openWindow) return true;
  const isTaken = addJob(control, device, { answers });
  deliverNext();
  return isTaken;
}

/**
 * What phones have asked for follows the files to their new paths. A worker that has one of these open is replaced: it
 * would store the edit under the old path, for the next file of that name.
 */
export function followInWorker(newPaths: NewPaths): void {
  const isMoved = worker !== undefined && newPaths.has(worker.filePath);
  if (isMoved) takeBackFromWorker({ hasDied: false });
  followInJobs(newPaths);
  if (!isMoved) return;
  dismissWorker();
  deliverNext();
}

export function workerIsIdle(sender: Page): void {
  if (!worker || !isWorkerPage(sender)) return;
  clearTimeout(worker.watchdog);
  worker.watchdog = undefined;
  worker.hasWorked = true;
  const job = jobInHand();
  if (job) noteDone(job);
  deliverNext();
}

/**
 * Has the hidden editor store all that phones have changed in these files, and answers whether that was done in time.
 * If not, at least their sliders and crops are stored.
 */
export async function saveWorkerEdits(
  filePaths: readonly string[],
  limitMs = SAVING_LIMIT_MS,
): Promise<boolean> {
  const changed = filesInHand().filter((filePath) => filePaths.includes(filePath));
  const saves = changed.map((filePath, index) => {
    // The editor makes the pictures of an edit once it has turned to the next file. After the last file, they must be
    // asked for.
    const action = index === changed.length - 1 ? 'save-with-pictures' : 'save-current';
    return new Promise<boolean>((onDone) => addJob({ filePath, action, seq: Date.now() }, '', { onDone }));
  });
  deliverNext();
  const answers = await withTimeLimit(limitMs, Promise.all(saves));
  if (answers?.every(Boolean)) return true;
  for (const filePath of changed) storePhoneEdits(filePath, 'stop');
  return false;
}

export async function closeRemoteEditWorker(savingLimitMs?: number): Promise<void> {
  if (worker) await saveWorkerEdits(filesInHand(), savingLimitMs);
  forgetAllJobs();
  openWindow = undefined;
  dismissWorker();
}

const filesInHand = () => [...new Set([...changedFiles(), ...(worker ? [worker.filePath] : [])])];

/** To be called when there is a new job. */
export function deliverNext(): void {
  const job = nextJob();
  if (!job || worker?.watchdog) return;
  const { filePath } = job.control;
  if (!worker) {
    startWorker(filePath);
    return;
  }
  if (worker.filePath !== filePath) {
    if (isResultAwaited(worker)) {
      worker.hasShownResult = true;
      sendControl(worker, { filePath: worker.filePath, action: 'show-result', seq: Date.now() });
      return;
    }
    sendTo(worker.window.page, 'onPreviewSetFile', { filePath, mode: 'edit' });
  }
  worker.filePath = filePath;
  worker.hasShownResult = false;
  takeInHand(job);
  sendControl(worker, job.control);
}

function sendControl(idle: Worker, control: RemoteWebControl): void {
  awaitAnswer(idle);
  sendTo(idle.window.page, 'onRemoteWebControl', control);
}

/**
 * Whether a phone still waits for the picture of the last change in this file, before the editor turns to another file.
 * A save that somebody waits for comes first.
 */
const isResultAwaited = ({ filePath, hasShownResult }: Worker) =>
  !hasShownResult &&
  connectedPhones().some(({ selectedPath }) => selectedPath === filePath) &&
  !isSaveAwaited();

function startWorker(filePath: string): void {
  try {
    const window: WorkerWindow | undefined = openWindow?.(
      filePath,
      () => worker && worker.window === window && replace(),
    );
    if (!window) return;
    worker = { window, filePath, watchdog: undefined };
    awaitAnswer(worker);
  } catch (error) {
    console.error('[remote-web] failed to open remote edit worker:', error);
  }
}

function awaitAnswer(busy: Worker): void {
  busy.watchdog = setTimeout(() => {
    console.error('[remote-edit-worker] no answer');
    replace();
  }, ANSWER_LIMIT_MS);
}

/**
 * Replaces a hidden editor that has died. The next one tries once more what was not stored. If the dead one has never
 * carried out anything, the next starts only with the next message, so that no editor is started over and over.
 */
function replace(): void {
  for (const filePath of filesToGiveUp()) storePhoneEdits(filePath, 'given-up');
  takeBackFromWorker({ hasDied: true });
  if (dismissWorker()?.hasWorked) deliverNext();
  else giveUpSaves();
}

function dismissWorker(): Worker | undefined {
  const gone = worker;
  worker = undefined;
  clearTimeout(gone?.watchdog);
  gone?.window.destroy();
  return gone;
}
