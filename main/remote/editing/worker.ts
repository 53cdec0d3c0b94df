// The hidden editor that carries out what phones ask for. There is one for all phones. It gets one control at a time,
// so it has finished with a file before it is pointed at the next, however long it takes to open one.
import { isEqual } from 'es-toolkit';
import { type Page, sendTo } from '../../../bridge/main/index.ts';
import { withTimeLimit } from '../../../common/base/withTimeLimit.ts';
import type { EditParamsRow } from '../../../common/edit/editParams.ts';
import type { RemoteWebControl } from '../../../common/remote/remoteWeb.ts';
import { getEditParams } from '../../store/index.ts';

export interface WorkerWindow {
  readonly page: Page;
  destroy(): void;
}

/** `onGone` is called when the window has closed, or its page has failed to load or died. */
export type OpenWorkerWindow = (filePath: string, onGone: () => void) => WorkerWindow;

/** A worker that takes longer to start, or over one control, is taken for dead. */
const ANSWER_LIMIT_MS = 60_000;
const SAVING_LIMIT_MS = 2000;
/** More than a finger makes while a worker starts. */
const MAX_QUEUED_CONTROLS = 1000;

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
  unsaved?: Unsaved | undefined;
}

/** The sliders that a worker has moved since it last saved, as one control, with the stored edit beneath them. */
interface Unsaved extends Job {
  row: EditParamsRow | null;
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
  const last = queue.at(-1)?.control;
  if (last && isSliderMove(last) && isSliderMove(control) && last.filePath === control.filePath) {
    last.params = { ...last.params, ...control.params };
  } else if (queue.length < MAX_QUEUED_CONTROLS) {
    queue.push({ control });
  }
  deliverNext();
}

const isSliderMove = ({ action, crop }: RemoteWebControl) => action === 'set-params' && !crop;

export function workerIsIdle(sender: Page): void {
  if (sender !== worker?.window.page) return;
  clearTimeout(worker.watchdog);
  worker.watchdog = undefined;
  if (worker.job) worker.unsaved = unsavedAfter(worker, worker.job);
  worker.job?.onDone?.(true);
  worker.job = undefined;
  deliverNext();
}

/** All other actions save the sliders, or set them anew. */
const LEAVES_SLIDERS = /^(set|show|tone)-|-history$/;

function unsavedAfter(busy: Worker, { control, isRepeated }: Job): Unsaved | undefined {
  if (!isSliderMove(control)) return LEAVES_SLIDERS.test(control.action) ? busy.unsaved : undefined;
  const params = { ...unsavedIn(busy)?.control.params, ...control.params };
  return { control: { ...control, params }, isRepeated, row: getEditParams(control.filePath) };
}

/** Nothing once the desktop has changed or removed the edit. */
function unsavedIn({ unsaved }: Worker): Unsaved | undefined {
  return unsaved && isEqual(unsaved.row, getEditParams(unsaved.control.filePath)) ? unsaved : undefined;
}

/** Answers whether all that the worker has, or is yet to get, for these files is stored in time. */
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
  return (await withTimeLimit(limitMs, saved)) ?? false;
}

/** Answers the moves of sliders that were not saved in time. */
export async function closeRemoteEditWorker(): Promise<RemoteWebControl[]> {
  if (worker) await saveWorkerEdits(filesInHand());
  const left = [worker && unsavedIn(worker), worker?.job, ...queue].flatMap((job) => job?.control ?? []);
  for (const { onDone } of queue.splice(0)) onDone?.(false);
  openWindow = undefined;
  if (worker) dismiss(worker);
  return left.filter(({ params, crop }) => params && !crop);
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
    // It saves the file that it leaves.
    worker.unsaved = undefined;
    sendTo(worker.window.page, 'onPreviewSetFile', { filePath, mode: 'edit' });
  }
  worker.filePath = filePath;
  worker.job = queue.shift();
  awaitAnswer(worker);
  sendTo(worker.window.page, 'onRemoteWebControl', job.control);
}

function startWorker(filePath: string): void {
  try {
    const window: WorkerWindow | undefined = openWindow?.(
      filePath,
      () => worker && worker.window === window && replace(worker),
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
    replace(busy);
  }, ANSWER_LIMIT_MS);
}

/**
 * The control that it had in hand, and what it had not saved, are tried once more. After a worker that never came to
 * work, the queue waits for the next message, so that one which dies at once is not started over and over.
 */
function replace(dead: Worker): void {
  const { job } = dead;
  const unsaved = unsavedIn(dead);
  if (job && !job.isRepeated) {
    queue.unshift({ ...job, isRepeated: true });
    dead.job = undefined;
  }
  if (unsaved) queue.unshift({ control: unsaved.control, isRepeated: true });
  dismiss(dead);
  if (job || (unsaved && !unsaved.isRepeated)) deliverNext();
}

function dismiss(gone: Worker): void {
  worker = undefined;
  clearTimeout(gone.watchdog);
  gone.job?.onDone?.(false);
  gone.window.destroy();
}
