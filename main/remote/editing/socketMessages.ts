// How a phone's edit is stored and shown. The phone develops nothing: the hidden editor draws for all phones.
// 1. A phone selects a photo and gets its values. While a finger moves, messages with new values arrive here.
// 2. `sessions.ts` remembers the values, and `jobs.ts` lists what the hidden editor has yet to do and store.
// 3. `worker.ts` hands the hidden editor one job at a time. `desktopEditors.ts` sends phones the picture that is drawn
//    there.
// 4. `commits.ts` stores sliders as soon as a finger lets go of them, and resets at once. All else, such as curves and
//    auto tone, only the hidden editor can work out. It stores the whole edit soon after each change.
// No change may be lost. A phone sends a message again if it got no answer, so a message with an id is answered only
// when its change would survive a crash. If a hidden editor fails, the next one carries out again what was not stored.
// No older value may replace a newer one, whether it was set on a phone or at the desk: see `newerChanges.ts`. No photo
// may get the edit of another photo that had its path before.
import { omit, pick, pickBy } from 'es-toolkit';
import { broadcastAll } from '../../../bridge/main/index.ts';
import { asObject, parseRecordJson, type UnknownRecord } from '../../../common/base/json.ts';
import { LruCache } from '../../../common/base/lruCache.ts';
import { numberField } from '../../../common/base/record.ts';
import { NO_CROP, parseRemoteCrop } from '../../../common/remote/crop.ts';
import type { RemoteFileId } from '../../../common/remote/library.ts';
import {
  END_SHOW_ORIGINAL,
  isRemoteCropReason,
  PING,
  type ReadPhoneMessage,
  SHOW_ORIGINAL,
} from '../../../common/remote/messages.ts';
import type { RemoteWebControl } from '../../../common/remote/remoteWeb.ts';
import { idForPath, type NewPaths, resolveFilePath } from '../listing/fileIds.ts';
import { broadcastRemoteJson, connectedPhones, type Phone } from '../phones.ts';
import { storeCommit, storePhoneEdits, storeReleased } from './commits.ts';
import { announceSelectedFiles } from './desktopEditors.ts';
import { changedFiles, forgetPhoneEdits, isAnswerToCome } from './jobs.ts';
import { ACTIONS_WITH_VALUES, withoutOutdated } from './newerChanges.ts';
import {
  cropJsonOf,
  hasSessionCrop,
  layCropOver,
  mergeRemoteSessionParams,
  readRemoteBaseRotation90,
  readRemoteCropJson,
  readRemoteCropRecord,
  readRemoteParams,
  remoteCropForParams,
  slidersFromPhone,
  updateSession,
} from './sessions.ts';
import { sendRemoteEditWorkerControl, showFileInWorker } from './worker.ts';

const MAX_LOG_LENGTH = 1000;
const MAX_KNOWN_MESSAGES = 10_000;
/** Longer than the name of any action or reason. */
const MAX_NAME_LENGTH = 100;

/** The options that actions other than the crop's bring in `crop`. */
const ACTION_OPTIONS = ['preset', 'amount', 'color', 'enabled', 'recordHistory', 'delta90'];

/** The actions whose result can be stored at once, without the hidden editor. */
const STORED_AT_ONCE = [...ACTIONS_WITH_VALUES, 'reset-all'];

const ANSWERS = { 'remote-control': relayControl, 'set-params': showLiveParams, 'commit-params': commit };

/**
 * The ids of messages that were answered. When an answer is lost, the phone sends its message again, perhaps hours
 * later. Carried out twice, the message would undo what was done at the desk meanwhile.
 */
const knownMessages = new LruCache<true>(() => MAX_KNOWN_MESSAGES);

/** The file whose original each phone is looking at. */
const heldOriginals = new WeakMap<Phone, string>();

/** A message that can't be read gets no answer. */
export async function handleSocketMessage(phone: Phone, text: string): Promise<void> {
  const given = parseRecordJson(text) ?? {};
  if (given.type === PING.type) phone.send(PING);
  const message = readMessage(given);
  if (!message) return;
  const filePath = await resolveFilePath(message.fileId);
  if (message.type === 'select-file') selectFile(phone, filePath, message);
  else if (filePath) {
    // A phone keeps a change until it has a connection, so it may be days old.
    const made = { time: Date.now() - Math.max(0, message.ageMs ?? 0), device: phone.id };
    const isNews = !message.isSettled && isChange(message.reason);
    const left = isNews ? withoutOutdated(filePath, message, made) : message;
    ANSWERS[message.type](phone, filePath, left ?? { ...message, isSettled: true });
  }
  if (!filePath || idForPath(filePath) !== message.fileId) tellNewPath(phone, message.fileId, filePath);
}

/**
 * Tells a phone that its photo has moved, or has left the library. Otherwise it would go on to use the old id, and the
 * next photo that comes to the old path would get the edit.
 */
function tellNewPath(phone: Phone, fileId: RemoteFileId, newPath: string | null): void {
  if (newPath) phone.send({ type: 'file-moved', fileId, newFileId: idForPath(newPath) });
  else phone.send({ type: 'file-not-found', fileId });
}

export function followSelectedFiles(newPaths: NewPaths): void {
  for (const phone of connectedPhones()) {
    const { selectedPath } = phone;
    const newPath = selectedPath === null ? undefined : newPaths.get(selectedPath);
    if (selectedPath === null || newPath === undefined) continue;
    heldOriginals.delete(phone);
    phone.selectedPath = newPath;
    tellNewPath(phone, idForPath(selectedPath), newPath);
  }
}

export function phoneHasLeft(phone: Phone): void {
  endHeldOriginal(phone);
  if (!phone.selectedPath) return;
  announceSelectedFiles();
  const filePath = phone.selectedPath;
  if (!changedFiles().includes(filePath)) return;
  // The phone's changes are stored at once, since the hidden editor may be far behind.
  storePhoneEdits(filePath, 'disconnected');
  askWorker(phone, { filePath, action: 'save-with-pictures', seq: Date.now() });
}

function readMessage(given: UnknownRecord): ReadPhoneMessage | null {
  const nameIn = (value: unknown) =>
    (typeof value === 'string' && value.slice(0, MAX_NAME_LENGTH)) || undefined;
  const types = ['select-file', 'remote-control', 'set-params', 'commit-params'] as const;
  const type = types.find((known) => known === given.type);
  const fileId = nameIn(given.fileId);
  if (!type || !fileId) return null;
  return {
    type,
    fileId,
    seq: numberField().parse(given.seq) ?? Date.now(),
    action: nameIn(given.action),
    reason: nameIn(given.reason),
    messageId: nameIn(given.messageId),
    ageMs: numberField().parse(given.ageMs),
    isSettled: knownMessages.has(nameIn(given.messageId) ?? ''),
    params: slidersFromPhone(given.params),
    crop: readCrop(given.crop),
    givenParams: given.params,
  };
}

/** A control may wait long for the hidden editor, so large values are left out. */
function readCrop(given: unknown): UnknownRecord | undefined {
  const record = asObject(given);
  if (!record) return undefined;
  const isSmall = (value: unknown) => typeof value !== 'object' && String(value).length <= MAX_NAME_LENGTH;
  return { ...pickBy(pick(record, ACTION_OPTIONS), isSmall), ...parseRemoteCrop(record) };
}

function selectFile(phone: Phone, filePath: string | null, { fileId }: ReadPhoneMessage): void {
  if (filePath !== phone.selectedPath) endHeldOriginal(phone);
  phone.selectedPath = filePath;
  announceSelectedFiles();
  if (!filePath) {
    phone.send({ type: 'edit-state', fileId, params: {}, cropJson: null });
    return;
  }
  showFileInWorker(filePath, phone.visitor.address);
  const params = { ...readRemoteParams(filePath), baseRotation90: readRemoteBaseRotation90(filePath) };
  phone.send({ type: 'edit-state', fileId, params, cropJson: readRemoteCropJson(filePath) });
}

const isChange = (reason: string | undefined) => reason !== SHOW_ORIGINAL && reason !== END_SHOW_ORIGINAL;

function relayControl(phone: Phone, filePath: string, message: ReadPhoneMessage): void {
  const { seq, action = 'set-params', crop, reason } = message;
  if (action === 'debug-log') {
    console.log('[remote-debug]', JSON.stringify(message.givenParams ?? {}).slice(0, MAX_LOG_LENGTH));
  } else if (reason === SHOW_ORIGINAL) {
    // The message's values are only what the phone thinks an original is. They must reach no edit.
    heldOriginals.set(phone, filePath);
    askWorker(phone, { filePath, action: crop ? 'show-original' : 'show-original-tone', seq });
  } else if (reason === END_SHOW_ORIGINAL) {
    endHeldOriginal(phone);
  } else if (!message.isSettled && !handToEditor(phone, filePath, { ...message, action })) {
    return;
  }
  // The phone hears also of the values that came too late, so that it doesn't send them once more.
  const taken = isChange(reason) ? slidersFromPhone(message.givenParams) : undefined;
  phone.send({ type: 'remote-control-accepted', ...answerTo(message), action, params: taken });
}

/** Whether a message asks for a lasting change that only the hidden editor can work out, such as an auto tone. */
const isLeftToEditor = ({ type, action = 'set-params', messageId }: ReadPhoneMessage) =>
  type === 'remote-control' && messageId !== undefined && !STORED_AT_ONCE.includes(action);

/**
 * Hands a change to the hidden editor, and stores it at once where that is possible. Answers whether the phone may be
 * answered, which it must not be for a lasting change that is not stored yet.
 */
function handToEditor(phone: Phone, filePath: string, message: ReadPhoneMessage & { action: string }) {
  const { seq, action, params, crop, reason, messageId } = message;
  if (messageId && isAnswerToCome(messageId)) return false;
  if (ACTIONS_WITH_VALUES.includes(action)) rememberValues(filePath, message);
  // Before the hidden editor has stored the change, the phone may have got a new connection. So the answer goes to all
  // phones.
  const answer = () => broadcastRemoteJson({ type: 'remote-control-accepted', ...answerTo(message), action });
  if (action === 'reset-all') forgetPhoneEdits(filePath);
  const control = { filePath, action, params, crop, reason, seq };
  if (messageId && isLeftToEditor(message)) {
    askWorker(phone, control, new Map([[messageId, answer]]));
    return false;
  }
  askWorker(phone, control);
  return (!messageId && action !== 'reset-all') || storeReleased(filePath);
}

/** The part of an answer that tells the phone which message was answered, so that the phone doesn't send it again. */
function answerTo({ fileId, seq, messageId }: ReadPhoneMessage) {
  if (messageId) knownMessages.set(messageId, true);
  return { fileId, seq, messageId };
}

function endHeldOriginal(phone: Phone): void {
  const filePath = heldOriginals.get(phone);
  heldOriginals.delete(phone);
  if (filePath) askWorker(phone, { filePath, action: 'show-edit', seq: Date.now() });
}

/** Disconnects a phone that asks for too much. Its page connects again, and repeats what was not answered. */
function askWorker(phone: Phone, control: RemoteWebControl, answers?: Map<string, () => void>): void {
  if (sendRemoteEditWorkerControl(control, phone.visitor.address, answers)) return;
  phone.disconnect();
  throw new Error('A phone has asked for more than the hidden editor can do');
}

function rememberValues(filePath: string, { params, crop }: Pick<ReadPhoneMessage, 'params' | 'crop'>) {
  if (crop) updateSession(filePath, { cropState: layCropOver(readRemoteCropRecord(filePath), crop) });
  return mergeRemoteSessionParams(filePath, params);
}

function showLiveParams(phone: Phone, filePath: string, message: ReadPhoneMessage): void {
  const { fileId, seq, reason = 'live' } = message;
  if (isChange(reason)) {
    const params = mergeRemoteSessionParams(filePath, message.params);
    broadcastAll('onEditParamsUpdated', {
      filePath,
      deleted: false,
      paramsJson: JSON.stringify(omit(params, ['baseRotation90'])),
      ...(isRemoteCropReason(reason) && {
        cropJson: cropJsonOf(remoteCropForParams(filePath, params, reason)),
      }),
      source: 'remote-web-live',
    });
    broadcastRemoteJson({ type: 'params-updated', fileId, params, seq, source: 'remote-web' }, phone);
  }
  phone.send({ type: 'params-accepted', fileId, seq });
}

function commit(phone: Phone, filePath: string, message: ReadPhoneMessage): void {
  const { reason = 'release', isSettled } = message;
  if (isSettled || carryOutCommit(phone, filePath, { ...message, reason }))
    phone.send({ type: 'params-commit-queued', ...answerTo(message), reason });
}

/** Answers whether the edit is stored. */
function carryOutCommit(
  phone: Phone,
  filePath: string,
  message: ReadPhoneMessage & { reason: string },
): boolean {
  const { fileId, seq, reason } = message;
  const crop = isRemoteCropReason(reason) ? message.crop : undefined;
  const params = rememberValues(filePath, { params: message.params, crop });
  const knownCrop = () =>
    hasSessionCrop(filePath) ? readRemoteCropRecord(filePath) : remoteCropForParams(filePath, params, reason);
  const newCrop = crop ?? (isRemoteCropReason(reason) ? (knownCrop() ?? NO_CROP) : undefined);

  // After an auto tone or a reset, the hidden editor has newer values than the session. So it gets only what the phone
  // has sent.
  const action = reason.startsWith('crop-') ? 'confirm-crop' : 'save-current';
  const control = { filePath, action, params: message.params, crop: newCrop, reason, seq };
  askWorker(phone, control);
  const isStored = storeCommit(filePath, { seq, reason, requestedAt: Date.now() });
  broadcastRemoteJson({ type: 'params-updated', fileId, params, seq, source: 'remote-web' }, phone);
  return isStored;
}
