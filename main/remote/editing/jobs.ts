// The list of what phones have asked the hidden editor to do. A change stays in it until it is stored.
import { minBy, partition, pickBy, uniq } from 'es-toolkit';
import { parseRecordJson, type UnknownRecord } from '../../../common/base/json.ts';
import {
  rotateCropOrientationForQuarterTurn,
  rotateCropRectForQuarterTurn,
} from '../../../common/edit/crop.ts';
import { editOfRow } from '../../../common/edit/edit.ts';
import type { EditParams, EditPayload } from '../../../common/edit/editParams.ts';
import { normalizeQuarterTurns } from '../../../common/edit/geometry.ts';
import { NO_CROP, parseRemoteCrop } from '../../../common/remote/crop.ts';
import type { RemoteWebControl } from '../../../common/remote/remoteWeb.ts';
import type { NewPaths } from '../listing/fileIds.ts';
import { connectedPhones } from '../phones.ts';
import { ANYTHING, CROP, type EditChange, settingOf, settingsOf, withoutSettings } from './newerChanges.ts';

/** More than a finger makes while a worker starts, or between two saves. */
const MAX_JOBS_OF_DEVICE = 1000;
/** When one of these is done, the edit is stored. */
const SAVING_ACTIONS = ['save-current', 'confirm-crop', 'save-with-pictures', 'reset-all', 'take-stored'];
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
  /**
   * The messages that asked for this job. Each id has the function that answers the message. It is called when the job
   * leaves the list.
   */
  answers: Map<string, () => void>;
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

/** Removes jobs that are stored, or never will be, and answers the messages that asked for them. */
function dropJobs(isOver: (job: Job) => boolean): void {
  const [over, open] = partition(jobs, isOver);
  jobs = open;
  for (const { answers } of over) for (const answer of answers.values()) answer();
}

/** Answers false when the device has asked for more than any user does. */
export function addJob(
  control: RemoteWebControl,
  device = '',
  { onDone, answers = new Map() }: { onDone?: Job['onDone']; answers?: Job['answers'] | undefined } = {},
): boolean {
  const job: Job = { control, state: 'waiting', device, onDone, answers };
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
  if (job.onDone || next.onDone || Boolean(job.isRepeated) !== Boolean(next.isRepeated)) return false;
  const control = joinControls(job.control, next.control);
  if (!control) return false;
  job.control = control;
  job.answers = new Map([...job.answers, ...next.answers]);
  next.answers.clear();
  return true;
}

function joinControls(first: RemoteWebControl, then: RemoteWebControl): RemoteWebControl | null {
  const params = { ...first.params, ...then.params };
  if (isSliderMove(first) && isSliderMove(then)) {
    const action = first.action === 'save-current' ? first.action : then.action;
    return { ...then, action, params };
  }
  const isSame = first.action === then.action && first.reason === then.reason;
  if (!isSame || !ABSOLUTE_ACTIONS.includes(then.action)) return null;
  return { ...then, params, ...(then.crop && { crop: { ...first.crop, ...then.crop } }) };
}

/** Whether a message is still to be answered, since the hidden editor has not stored yet what the message asks for. */
export const isAnswerToCome = (messageId: string) => jobs.some(({ answers }) => answers.has(messageId));

/** A file that phones have left again before the hidden editor got to it need not be opened. */
export function dropViewsOfLeftFiles(): void {
  const selected = connectedPhones().map(({ selectedPath }) => selectedPath);
  dropJobs(
    ({ state, control }) =>
      state === 'waiting' && control.action === 'show-file' && !selected.includes(control.filePath),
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
  dropJobs((job) => job.state === 'carried out' && (isStored || job.control.filePath !== control.filePath));
  const before = jobs.findLast(({ state }) => state === 'carried out');
  if (isStored || isView(control) || (before && join(before, done))) dropJobs((job) => job === done);
  else done.state = 'carried out';
  onDone?.(true);
}

/**
 * To be called when the hidden editor has stored a file's edit. Saves by other editors don't count: they may lack what
 * phones have asked for.
 */
export function noteStored(filePath: string): void {
  dropJobs((job) => job.state === 'carried out' && job.control.filePath === filePath);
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
  dropJobs((job) => givenUp.includes(job));
  for (const job of taken) Object.assign(job, { state: 'waiting', ...(hasDied && { isRepeated: true }) });
  for (const { onDone } of givenUp) onDone?.(false);
}

/** Tells those who wait for a save that there will be none. */
export function giveUpSaves(): void {
  for (const { onDone } of jobs) onDone?.(false);
  dropJobs(({ onDone }) => onDone !== undefined);
}

/**
 * Empties the list when the server stops. Messages whose changes are not stored get no answer, so phones send them
 * again after its next start.
 */
export function forgetAllJobs(): void {
  giveUpSaves();
  jobs = [];
  servedAt.clear();
}

/** For when the edit of a file was reset: what phones had asked for before must not bring it back. */
export function forgetPhoneEdits(filePath: string): void {
  dropJobs(({ control, onDone }) => control.filePath === filePath && !isView(control) && !onDone);
}

/**
 * To be called when the desk has stored an edit. The settings that were changed there are taken out of the phones' jobs,
 * or these would change them back. A phone's crop is turned with the picture.
 */
export function giveWayToDesk(
  filePath: string,
  { settings, turns }: EditChange,
  edit: EditPayload | null,
): void {
  const isOutdated = (setting: string) => settings.includes(setting) && (setting !== CROP || turns === 0);
  const ofFile = jobs.filter(isOf(filePath));
  const isInEditor = ofFile.some((job) => !isWaiting(job) && settingsOf(job.control).some(isOutdated));
  for (const job of ofFile) {
    const { control } = job;
    // A reset is stored already, and the desk's edit builds on it.
    const isReset = settingsOf(control).includes(ANYTHING);
    const left = isReset ? { ...control, action: 'take-stored' } : withoutSettings(control, isOutdated);
    if (left) job.control = left.crop ? { ...left, crop: withTurns(left.crop, turns) } : left;
    else if (isWaiting(job) && !job.onDone) dropJobs((each) => each === job);
  }
  // The hidden editor would store over the desk's values what it has carried out or has in hand. So these have to follow.
  if (!isInEditor) return;
  const params = pickBy(editOfRow(edit).params, (_value, key) => isOutdated(settingOf(key)));
  const crop = isOutdated(CROP) ? (parseRecordJson(edit?.cropJson) ?? NO_CROP) : undefined;
  addJob({ filePath, action: 'save-current', params, crop, seq: Date.now() });
}

function withTurns(crop: UnknownRecord, added: number): UnknownRecord {
  const { cropRect, cropOrientation, baseRotation90, baseRotationDelta90 } = parseRemoteCrop(crop);
  const turned = (turns: number) => normalizeQuarterTurns(turns + added);
  return {
    ...crop,
    ...(cropRect && { cropRect: rotateCropRectForQuarterTurn(cropRect, added) }),
    ...(cropOrientation && {
      cropOrientation: rotateCropOrientationForQuarterTurn(cropOrientation, added),
    }),
    ...(baseRotation90 !== undefined && { baseRotation90: turned(baseRotation90) }),
    ...(baseRotationDelta90 !== undefined && { baseRotationDelta90: turned(baseRotationDelta90) }),
  };
}

/** Jobs follow the files to their new paths. Those for files that have left the library go. */
export function followInJobs(newPaths: NewPaths): void {
  const hasLeft = ({ control }: Job) => newPaths.get(control.filePath) === null;
  for (const { onDone } of jobs.filter(hasLeft)) onDone?.(false);
  dropJobs(hasLeft);
  for (const job of jobs) {
    const newPath = newPaths.get(job.control.filePath);
    if (newPath) job.control = { ...job.control, filePath: newPath };
  }
}

export const controlsOf = (filePath: string) => jobs.filter(isOf(filePath)).map(({ control }) => control);

/** The files of which something is not stored yet. */
export const changedFiles = () =>
  uniq(jobs.filter(({ control }) => !isView(control)).map(({ control }) => control.filePath));

/** The controls that the hidden editor has not carried out yet. */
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
