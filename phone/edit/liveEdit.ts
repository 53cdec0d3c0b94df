/**
 * Tells the desktop what the user changes on this page, and nothing else: the page's copy of the edit is incomplete,
 * and may be out of date or not there yet.
 */
import { isEmptyObject, omitBy, pick } from 'es-toolkit';
import {
  DEFAULT_PARAMS,
  type EditParams,
  isSliderKey,
  MAIN_AZ_KEYS,
  type SliderKey,
} from '../../common/edit/editParams.ts';
import type { RemoteFileId } from '../../common/remote/library.ts';
import type { RemoteParams } from '../../common/remote/messages.ts';
import { screen } from '../page/screen.ts';
import { update } from '../page/state.ts';
import { send } from '../server/socket.ts';
import { edit, UNEDITED } from './editState.ts';
import { type Control, sendUntilAnswered, untilCommitted } from './unansweredMessages.ts';

export const LIVE_INTERVAL_MS = 70;
const RELEASE_DELAY_MS = 180;
const AMOUNT_DELAY_MS = 55;

interface Unsaved {
  isDirty: boolean;
  /**
   * The values of sliders that were moved here, until the desktop has confirmed them. What it tells meanwhile may be
   * older, and doesn't set them back.
   */
  unconfirmed: Partial<EditParams>;
  /**
   * The values of sliders that a finger has moved and not yet let go of. The desktop may show these values already, but
   * doesn't store them yet.
   */
  unreleased: Partial<EditParams>;
  /** When a slider or the crop was last changed here. */
  changedAt: number;
  unsentKeys: Set<SliderKey>;
  unsentControl?: Control;
  /** The crop as the desktop gets it, once it was changed here. */
  crop?: object;
}

const nothingUnsaved = (): Unsaved => ({
  isDirty: false,
  unconfirmed: {},
  unreleased: {},
  changedAt: Date.now(),
  unsentKeys: new Set(),
});

let unsaved = nothingUnsaved();
let lastLiveSendAt = -Infinity;
const timers: Partial<Record<'throttle' | 'release' | 'amount', ReturnType<typeof setTimeout>>> = {};

/**
 * Actions whose result no commit would bring, since a commit holds only sliders and the crop. So their messages are
 * sent until they are answered.
 */
const TONE_ACTIONS = ['auto', 'auto-tone-set', 'tone-curve-master-set', 'tone-color-set'];

function cancelTimers(): void {
  Object.values(timers).forEach(clearTimeout);
  timers.throttle = undefined;
}

function forgetUnsaved(): void {
  cancelTimers();
  unsaved = nothingUnsaved();
}

/** To be called when another photo is opened. */
export function forgetEdit(): void {
  forgetUnsaved();
  update(edit, { ...UNEDITED, isKnown: false, heldKey: null });
}

/** Has the desktop tell the whole edit. By then it has heard all that could be sent. */
export function selectForEditing(): void {
  unsaved.unconfirmed = unsaved.unreleased;
  send({ type: 'select-file' });
}

/** Sliders whose values on the page are newer than what the desktop tells. It may not have heard of the last move yet. */
export const newerKeys = () => [...unsaved.unsentKeys, ...Object.keys(unsaved.unconfirmed)];

export const hasUnsavedCrop = () => unsaved.crop !== undefined;

export function noteCropChange(crop: object): void {
  unsaved.isDirty = true;
  unsaved.changedAt = Date.now();
  unsaved.crop = crop;
}

export function noteSliderChange(key: SliderKey): void {
  unsaved.isDirty = true;
  unsaved.changedAt = Date.now();
  unsaved.unconfirmed = { ...unsaved.unconfirmed, [key]: edit.params[key] };
  unsaved.unreleased = { ...unsaved.unreleased, [key]: edit.params[key] };
  unsaved.unsentKeys.add(key);
}

export function noteEchoedParams(echoed: RemoteParams): void {
  unsaved.unconfirmed = omitBy(unsaved.unconfirmed, (value, key) => echoed[key] === value);
}

/**
 * To be called when the desktop tells the whole edit. The last moves of a finger may have been lost with a connection, so
 * they are to be sent again. Sliders that were released are sent until they are answered.
 */
export function takeUpLostMoves(): void {
  for (const key of Object.keys(unsaved.unreleased).filter(isSliderKey)) unsaved.unsentKeys.add(key);
}

/** For a control that changes the edit. */
export function sendRemoteControl(control: Control): boolean {
  if (control.action.startsWith('auto')) commitSlidersBeforeAuto();
  const message = { type: 'remote-control', ...control } as const;
  const isTone = TONE_ACTIONS.includes(control.action);
  const isSent = isTone
    ? sendUntilAnswered(message)
    : send({ ...message, ageMs: Date.now() - unsaved.changedAt });
  unsaved.isDirty ||= isSent || isTone;
  return isSent;
}

/**
 * Auto tone moves some sliders itself. Older values that arrive after it, or are repeated after a lost connection,
 * would move them back.
 */
function commitSlidersBeforeAuto(): void {
  const { unreleased: params, changedAt } = unsaved;
  clearTimeout(timers.release);
  unsaved.unconfirmed = {};
  unsaved.unreleased = {};
  unsaved.unsentKeys.clear();
  if (!isEmptyObject(params)) sendUntilAnswered({ type: 'commit-params', params, reason: 'auto' }, changedAt);
}

/** Sliders that can't be sent stay unsent, for when the connection is back. */
export function sendLiveParams(reason: string): void {
  if (unsaved.unsentKeys.size === 0) return;
  const params = pick(edit.params, [...unsaved.unsentKeys]);
  if (sendRemoteControl({ action: 'set-params', params, crop: unsaved.crop, reason }))
    unsaved.unsentKeys.clear();
}

/** The first change goes out at once, those that follow together at intervals. */
export function scheduleThrottledParams(reason: string): void {
  clearTimeout(timers.release);
  const sendNow = () => {
    timers.throttle = undefined;
    lastLiveSendAt = performance.now();
    sendLiveParams(reason);
  };
  if (timers.throttle !== undefined) return;
  const wait = LIVE_INTERVAL_MS - (performance.now() - lastLiveSendAt);
  if (wait > 0) timers.throttle = setTimeout(sendNow, wait);
  else sendNow();
}

export function scheduleRelease(): void {
  clearTimeout(timers.release);
  timers.release = setTimeout(sendReleasedParams, RELEASE_DELAY_MS, 'release');
}

/** Sends the sliders that a finger has let go of, until the desktop answers that they are stored. */
export function sendReleasedParams(reason: string): void {
  const { unreleased: params, changedAt } = unsaved;
  unsaved.unreleased = {};
  unsaved.unsentKeys.clear();
  sendUntilAnswered({ type: 'remote-control', action: 'set-params', params, reason }, changedAt);
}

/** Sends a control once no newer one has come for a moment. */
export function scheduleControl(control: Control): void {
  clearTimeout(timers.amount);
  unsaved.unsentControl = control;
  timers.amount = setTimeout(sendScheduledControl, AMOUNT_DELAY_MS);
}

export function sendScheduledControl(): void {
  if (unsaved.unsentControl) sendRemoteControl(unsaved.unsentControl);
  unsaved.unsentControl = undefined;
}

export function sendResetAll(): void {
  sendUntilAnswered({ type: 'remote-control', action: 'reset-all' });
  forgetUnsaved();
  unsaved = { ...unsaved, isDirty: true, unconfirmed: pick(DEFAULT_PARAMS, MAIN_AZ_KEYS) };
}

/** Without a connection, the commit is sent as soon as there is one. */
export function commitParams(reason: string): void {
  cancelTimers();
  sendLiveParams('release');
  sendScheduledControl();
  const fileId = screen.file?.id;
  if (!unsaved.isDirty || !fileId) return;
  const { crop, unreleased: params, changedAt } = unsaved;
  forgetUnsaved();
  sendUntilAnswered(
    { type: 'commit-params', params, crop, reason: crop ? `crop-${reason}` : reason },
    changedAt,
  );
}

/** An export is asked for over another connection, and must not overtake the commits of its photos. */
export async function commitBeforeExport(fileIds: readonly RemoteFileId[]): Promise<void> {
  commitParams('export');
  await untilCommitted(fileIds);
}
