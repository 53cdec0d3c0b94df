// The hidden editor that carries out what phones ask for. There is one for all phones. It gets one control at a time,
// so it has finished with a file before it is pointed at the next, however long it takes to open one.
import { type Page, sendTo } from '../../../bridge/main/index.ts';
import { withTimeLimit } from '../../../common/base/withTimeLimit.ts';
import type { EditParams } from '../../../common/edit/editParams.ts';
import type { RemoteWebControl } from '../../../common/remote/remoteWeb.ts';
import type { NewPaths } from '../listing/fileIds.ts';
import { connectedPhones } from '../phones.ts';
import { storeLiveValues } from './commits.ts';

export interface WorkerWindow {
  readonly page: Page;
  destroy(): void;
}

/** `onGone` is called when the window has closed, or its page has failed to load or died. */
export type OpenWorkerWindow = (filePath: string, onGone: () => void) => WorkerWindow;

/** A worker that takes longer to start, or over one control, is taken for dead. */
const ANSWER_LIMIT_MS = 60_000;
/** Less than a quit waits for the server to stop. */
const SAVING_LIMIT_MS = 4000;
/** More than a finger makes while a worker starts, or between two saves. */
const MAX_CONTROLS = 1000;
const SAVING_ACTIONS = ['save-current', 'confirm-crop', 'save-with-pictures'];

interface Job {
  control: RemoteWebControl;
  /** Told whether the control was carried out. */
  onDone?: (isDone: boolean) => void;
  /** A worker has died over it before. */
  isRepeated?: boolean;
}

interface Worker {
  window: WorkerWindow;
  filePath: string;
  /** Runs while the worker is busy. */
  watchdog: NodeJS.Timeout | undefined;
  job?: Job | undefined;
  /** Whether it has shown the final picture of all that it has done in its file. */
  hasShownResult?: boolean;
  /** What it has changed in one file since it last stored the edit of that. */
  unstored: Job[];
}

let openWindow: OpenWorkerWindow | undefined;
let worker: Worker | undefined;
let queue: Job[] = [];

/** Until the worker is closed. A message that is handled after that starts no other. */
export function allowRemoteEditWorker(open: OpenWorkerWindow): void {
  openWindow = open;
}

/** A file that the phone has left again before the worker got to it is not opened. */
export function showFileInWorker(filePath: string): void {
  queue = queue.filter(({ control }) => control.action !== 'show-file');
  sendRemoteEditWorkerControl({ filePath, action: 'show-file', seq: Date.now() });
}

export function sendRemoteEditWorkerControl(control: RemoteWebControl): void {
  if (!openWindow) return;
  if (queue.length < MAX_CONTROLS || isSliderMove(control)) append(queue, { control });
  deliverNext();
}

/** For when the desktop has removed the edit of a file: what phones had asked for before must not bring it back. */
export function forgetPhoneEdits(filePath: string): void {
  queue = queue.filter(
    ({ control, onDone }) => control.filePath !== filePath || control.action.startsWith('show-') || onDone,
  );
  noteStoredByWorker(filePath);
}

/** Its changes are stored now. Only its own saves count: what somebody else stores holds none of them. */
export function noteStoredByWorker(filePath: string): void {
  if (worker?.unstored[0]?.control.filePath === filePath) worker.unstored = [];
}

/**
 * What phones have asked for follows the files to their new paths. A worker that has one of these open is replaced: it
 * would store the edit under the old path, for the next file of that name.
 */
export function followInWorker(newPaths: NewPaths): void {
  const follow = (job: Job): Job[] => {
    const newPath = newPaths.get(job.control.filePath);
    if (newPath === undefined) return [job];
    if (newPath) return [{ ...job, control: { ...job.control, filePath: newPath } }];
    job.onDone?.(false);
    return [];
  };
  queue = queue.flatMap(follow);
  const openPaths = [worker?.filePath, worker?.unstored[0]?.control.filePath];
  if (!worker || !openPaths.some((path) => path && newPaths.has(path))) return;
  const { job, unstored } = worker;
  queue.unshift(...[...unstored, ...(job ? [job] : [])].flatMap(follow));
  worker.job = undefined;
  dismiss(worker);
  deliverNext();
}

/** Moves of sliders that follow each other become one. */
function append(jobs: Job[], job: Job): void {
  const [last, next] = [jobs.at(-1), job.control];
  const isSameMove =
    last?.control.filePath === next.filePath && isSliderMove(last.control) && isSliderMove(next);
  if (isSameMove && last.isRepeated === job.isRepeated)
    last.control = { ...next, params: { ...last.control.params, ...next.params } };
  else jobs.push(job);
}

const isSliderMove = ({ action, crop }: RemoteWebControl) => action === 'set-params' && !crop;

export function workerIsIdle(sender: Page): void {
  if (sender !== worker?.window.page) return;
  clearTimeout(worker.watchdog);
  worker.watchdog = undefined;
  if (worker.job) noteDone(worker, worker.job);
  worker.job = undefined;
  deliverNext();
}

function noteDone(busy: Worker, { control, isRepeated, onDone }: Job): void {
  const { action, filePath } = control;
  const isSaved = SAVING_ACTIONS.includes(action);
  // The editor saves a file when it turns to the next.
  const isAnotherFile = busy.unstored[0]?.control.filePath !== filePath;
  if (isSaved || isAnotherFile) busy.unstored = [];
  if (!isSaved && !action.startsWith('show-')) append(busy.unstored, { control, isRepeated });
  if (busy.unstored.length > MAX_CONTROLS) busy.unstored.shift();
  onDone?.(true);
}

const controlsToCome = () => [...(worker?.job ? [worker.job] : []), ...queue].map(({ control }) => control);

/** What phones have asked for, in its order, and no worker has stored yet. */
export const unstoredControls = (): RemoteWebControl[] => [
  ...(worker?.unstored ?? []).map(({ control }) => control),
  ...controlsToCome(),
];

/** Phones have set these sliders, and no editor knows of it yet. */
export const slidersToCome = (filePath: string): Partial<EditParams> =>
  Object.assign({}, ...controlsToCome().map((control) => control.filePath === filePath && control.params));

/** Whether phones have asked for a change of the crop, the curves or the auto tone that no editor knows of yet. */
export const isCropToCome = (filePath: string) =>
  controlsToCome().some(
    (control) =>
      control.filePath === filePath &&
      !isSliderMove(control) &&
      !/^(show|save)-|-history$/.test(control.action),
  );

/**
 * Answers whether all that the worker has, or is yet to get, for these files is stored in time. If not, at least their
 * sliders and crops are.
 */
export async function saveWorkerEdits(
  filePaths: readonly string[],
  limitMs = SAVING_LIMIT_MS,
): Promise<boolean> {
  const filePath = filesInHand().findLast((each) => filePaths.includes(each));
  if (!filePath) return true;
  const saved = new Promise<boolean>((onDone) =>
    queue.push({ control: { filePath, action: 'save-with-pictures', seq: Date.now() }, onDone }),
  );
  deliverNext();
  if (await withTimeLimit(limitMs, saved)) return true;
  storeLiveValues(unstoredControls().filter((control) => filePaths.includes(control.filePath)));
  return false;
}

export async function closeRemoteEditWorker(savingLimitMs?: number): Promise<void> {
  if (worker) await saveWorkerEdits(filesInHand(), savingLimitMs);
  for (const { onDone } of queue.splice(0)) onDone?.(false);
  openWindow = undefined;
  if (worker) dismiss(worker);
}

const filesInHand = () => [
  ...(worker ? [worker.filePath] : []),
  ...queue.map(({ control }) => control.filePath),
];

function deliverNext(): void {
  const [job] = queue;
  if (!job || worker?.watchdog) return;
  const { filePath } = job.control;
  if (!worker) {
    startWorker(filePath);
    return;
  }
  if (worker.filePath !== filePath) {
    if (isResultAwaited(worker)) {
      queue.unshift({ control: { filePath: worker.filePath, action: 'show-result', seq: Date.now() } });
      deliverNext();
      return;
    }
    sendTo(worker.window.page, 'onPreviewSetFile', { filePath, mode: 'edit' });
  }
  worker.filePath = filePath;
  worker.hasShownResult = job.control.action === 'show-result';
  worker.job = queue.shift();
  awaitAnswer(worker);
  sendTo(worker.window.page, 'onRemoteWebControl', job.control);
}

/** Another phone that works on the file would else see nothing of its last change. Whoever waits for a save comes first. */
const isResultAwaited = ({ filePath, hasShownResult }: Worker) =>
  !hasShownResult &&
  connectedPhones().some(({ selectedPath }) => selectedPath === filePath) &&
  !queue.some(({ onDone }) => onDone);

function startWorker(filePath: string): void {
  try {
    const window: WorkerWindow | undefined = openWindow?.(
      filePath,
      () => worker && worker.window === window && replace(worker),
    );
    if (!window) return;
    worker = { window, filePath, watchdog: undefined, unstored: [] };
    awaitAnswer(worker);
  } catch (error) {
    console.error('[remote-web] failed to open remote edit worker:', error);
  }
}

function awaitAnswer(busy: Worker): void {
  busy.watchdog = setTimeout(() => {
    console.error('[remote-edit-worker] no answer');
    replace(busy);
  }, ANSWER_LIMIT_MS);
}

/**
 * What it has not stored, and the control that it had in hand, are tried once more. After a worker that never came to
 * work, the queue waits for the next message, so that one which dies at once is not started over and over.
 */
function replace(dead: Worker): void {
  const { job } = dead;
  const again = [...dead.unstored, ...(job ? [job] : [])].filter(({ isRepeated }) => !isRepeated);
  queue.unshift(...again.map((each) => ({ ...each, isRepeated: true })));
  if (!job?.isRepeated) dead.job = undefined;
  dismiss(dead);
  if (job || again.length > 0) deliverNext();
  else for (const { onDone } of queue) onDone?.(false);
}

function dismiss(gone: Worker): void {
  worker = undefined;
  clearTimeout(gone.watchdog);
  gone.job?.onDone?.(false);
  gone.window.destroy();
}
