// The list of what phones have asked the hidden editor to do. A change stays in it until it is stored.
import { minBy, omit, uniq } from 'es-toolkit';
import { cropRectsNearlyEqual } from '../../../common/edit/crop.ts';
import { editOfRow, untouchedCropOf } from '../../../common/edit/edit.ts';
import { type EditParams, type EditPayload, editParamsRecord } from '../../../common/edit/editParams.ts';
import type { RemoteWebControl } from '../../../common/remote/remoteWeb.ts';
import type { NewPaths } from '../listing/fileIds.ts';
import { connectedPhones } from '../phones.ts';

/** More than a finger makes while a worker starts, or between two saves. */
const MAX_JOBS_OF_DEVICE = 1000;
/** When one of these is done, the edit is stored. */
const SAVING_ACTIONS = ['save-current', 'confirm-crop', 'save-with-pictures', 'reset-all'];
/** Actions that bring values of sliders or of a crop. */
export const ACTIONS_WITH_VALUES = ['set-params', 'set-crop-state', 'confirm-crop', 'save-current'];
/** Actions that replace an earlier one of their kind: of several in a row, only the last counts. */
const ABSOLUTE_ACTIONS = [
  ...['set-crop-state', 'reset-all', 'auto', 'auto-tone-set', 'tone-curve-master-set', 'tone-color-set'],
  ...['show-original', 'show-original-tone', 'show-edit', 'show-file'],
];

export interface Job {
  control: RemoteWebControl;
  /** A change that was carried out stays in the list until the hidden editor has stored the edit. */
  state: 'waiting' | 'in hand' | 'carried out';
  /** The address of the phone that has asked for it. */
  device: string;
  /** Told whether the control was carried out. */
  onDone?: ((isDone: boolean) => void) | undefined;
  /** Whether a hidden editor has died before this job was stored. */
  isRepeated?: boolean;
}

/**
 * In the order in which they were asked for. `nextJob` may prefer another file, but keeps that order within each file.
 */
let jobs: Job[] = [];
/** When the worker last did something for a device. */
const servedAt = new Map<string, number>();

const isOf = (filePath: string) => (job: Job) => job.control.filePath === filePath;
const isWaiting = ({ state }: Job) => state === 'waiting';
const isView = ({ action }: RemoteWebControl) => action.startsWith('show-');
const isSliderMove = ({ action, crop }: RemoteWebControl) =>
  !crop && (action === 'set-params' || action === 'save-current');

/** Answers false when the device has asked for more than any user does. */
export function addJob(control: RemoteWebControl, device = '', onDone?: Job['onDone']): boolean {
  const job: Job = { control, state: 'waiting', device, onDone };
  const before = jobs.findLast(isOf(control.filePath));
  if (before && isWaiting(before) && join(before, job)) return true;
  if (jobs.filter((each) => each.device === device).length >= MAX_JOBS_OF_DEVICE) return false;
  jobs.push(job);
  return true;
}

/**
 * Joins a job to the one before it, where that loses nothing. So a slow editor gets the last position of a slider,
 * without all those between. Answers whether the two were joined.
 */
function join(job: Job, next: Job): boolean {
  const [first, then] = [job.control, next.control];
  if (job.onDone || next.onDone || Boolean(job.isRepeated) !== Boolean(next.isRepeated)) return false;
  if (isSliderMove(first) && isSliderMove(then)) {
    const action = first.action === 'save-current' ? first.action : then.action;
    job.control = { ...then, action, params: { ...first.params, ...then.params } };
    return true;
  }
  const isSame = first.action === then.action && first.reason === then.reason;
  if (!isSame || !ABSOLUTE_ACTIONS.includes(then.action)) return false;
  const params = { ...first.params, ...then.params };
  job.control = { ...then, params, ...(then.crop && { crop: { ...first.crop, ...then.crop } }) };
  return true;
}

/** A file that phones have left again before the hidden editor got to it need not be opened. */
export function dropViewsOfLeftFiles(): void {
  const selected = connectedPhones().map(({ selectedPath }) => selectedPath);
  jobs = jobs.filter(
    ({ state, control }) =>
      state !== 'waiting' || control.action !== 'show-file' || selected.includes(control.filePath),
  );
}

export const isSaveAwaited = () => jobs.some((job) => isWaiting(job) && job.onDone);

/**
 * The job to do next: of a file whose save somebody waits for, else of the device that was served longest ago. So no
 * device can keep the hidden editor to itself.
 */
export function nextJob(): Job | undefined {
  const waiting = jobs.filter(isWaiting);
  const next =
    waiting.find(({ onDone }) => onDone) ?? minBy(waiting, ({ device }) => servedAt.get(device) ?? 0);
  return next && waiting.find(isOf(next.control.filePath));
}

export function takeInHand(job: Job): void {
  job.state = 'in hand';
  servedAt.set(job.device, performance.now());
}

export const jobInHand = () => jobs.find(({ state }) => state === 'in hand');

export function noteDone(done: Job): void {
  const { control, onDone } = done;
  const isStored = SAVING_ACTIONS.includes(control.action);
  // The editor saves a file when it turns to the next, so what was carried out in other files is stored.
  jobs = jobs.filter(
    (job) => job.state !== 'carried out' || (!isStored && job.control.filePath === control.filePath),
  );
  const before = jobs.findLast(({ state }) => state === 'carried out');
  if (isStored || isView(control) || (before && join(before, done)))
    jobs = jobs.filter((job) => job !== done);
  else done.state = 'carried out';
  onDone?.(true);
}

/**
 * To be called when the hidden editor has stored a file's edit. Saves by other editors don't count: they may lack what
 * phones have asked for.
 */
export function noteStored(filePath: string): void {
  jobs = jobs.filter((job) => job.state !== 'carried out' || job.control.filePath !== filePath);
}

const isLastTry = (job: Job) => !isWaiting(job) && job.isRepeated === true;

/** The files with whose jobs a second hidden editor has died. */
export const filesToGiveUp = () => uniq(jobs.filter(isLastTry).map(({ control }) => control.filePath));

/**
 * Puts all jobs that are not stored back into the queue, for the next hidden editor. Jobs with which two editors have
 * died are given up.
 */
export function takeBackFromWorker({ hasDied }: { hasDied: boolean }): void {
  const taken = jobs.filter((job) => !isWaiting(job));
  const givenUp = hasDied ? taken.filter(isLastTry) : [];
  jobs = jobs.filter((job) => !givenUp.includes(job));
  for (const job of taken) Object.assign(job, { state: 'waiting', ...(hasDied && { isRepeated: true }) });
  for (const { onDone } of givenUp) onDone?.(false);
}

/** Tells those who wait for a save that there will be none. */
export function giveUpSaves(): void {
  for (const { onDone } of jobs) onDone?.(false);
  jobs = jobs.filter(({ onDone }) => !onDone);
}

export function forgetAllJobs(): void {
  giveUpSaves();
  jobs = [];
  servedAt.clear();
}

/** For when the desktop has removed the edit of a file: what phones had asked for before must not bring it back. */
export function forgetPhoneEdits(filePath: string): void {
  jobs = jobs.filter(({ control, onDone }) => control.filePath !== filePath || isView(control) || onDone);
}

/**
 * To be called when an edit was stored at the desk. The values that were changed there are taken out of the phones'
 * jobs, or these would change them back.
 */
export function giveWayToDesk(filePath: string, before: EditPayload | null, after: EditPayload | null): void {
  const [old, now] = [editOfRow(before), editOfRow(after)];
  const changed = editParamsRecord.keys.filter((key) => old.params[key] !== now.params[key]);
  // A phone's crop gives way only to a new crop from the desk. After a turn at the desk it stays: the hidden editor
  // brings the two together.
  const keepsCrop =
    old.baseRotationDelta90 !== now.baseRotationDelta90 ||
    [old.cropRect, untouchedCropOf(now)].some((rect) => cropRectsNearlyEqual(now.cropRect, rect));
  for (const job of jobs.filter(isOf(filePath))) {
    const { control } = job;
    if (!ACTIONS_WITH_VALUES.includes(control.action)) continue;
    const { crop, ...others } = { ...control, params: omit(control.params ?? {}, changed) };
    job.control = keepsCrop && crop ? { ...others, crop } : others;
  }
}

/** Jobs follow the files to their new paths. Those for files that have left the library go. */
export function followInJobs(newPaths: NewPaths): void {
  jobs = jobs.flatMap((job) => {
    const newPath = newPaths.get(job.control.filePath);
    if (newPath === null) job.onDone?.(false);
    else if (newPath) job.control = { ...job.control, filePath: newPath };
    return newPath === null ? [] : [job];
  });
}

export const controlsOf = (filePath: string) => jobs.filter(isOf(filePath)).map(({ control }) => control);

/** The files of which something is not stored yet. */
export const changedFiles = () =>
  uniq(jobs.filter(({ control }) => !isView(control)).map(({ control }) => control.filePath));

/** What the hidden editor has not carried out yet. */
export const controlsToCome = (filePath: string) =>
  jobs
    .filter((job) => job.state !== 'carried out' && job.control.filePath === filePath)
    .map(({ control }) => control);

export const slidersToCome = (filePath: string): Partial<EditParams> =>
  Object.assign({}, ...controlsToCome(filePath).map(({ params }) => params));

/**
 * Whether phones have asked for a change of the crop, the curves or the auto tone that the hidden editor has not
 * carried out yet.
 */
export const isCropToCome = (filePath: string) =>
  controlsToCome(filePath).some(
    (control) => !isSliderMove(control) && !/^(show|save)-|-history$/.test(control.action),
  );
