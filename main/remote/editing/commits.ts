// Stores the sliders and crops that phones have set, without the hidden editor, which may be far behind. A commit is
// stored at once, one file in each turn of the event loop. What was not committed is stored when a phone disconnects,
// the server stops or the hidden editor fails. The hidden editor later stores the same edit again, whole and with its
// pictures.
import { setImmediate as nextTurn } from 'node:timers/promises';
import { omit, pick } from 'es-toolkit';
import { broadcastAll } from '../../../bridge/main/index.ts';
import { messageOf } from '../../../common/base/errors.ts';
import { parseRecordJson, type UnknownRecord } from '../../../common/base/json.ts';
import { DECODE_SETTING_KEYS } from '../../../common/edit/cropState.ts';
import { editOfRow, editsEqual } from '../../../common/edit/edit.ts';
import type { EditPayload } from '../../../common/edit/editParams.ts';
import { NO_CROP } from '../../../common/remote/crop.ts';
import type { RemoteParams } from '../../../common/remote/messages.ts';
import type { RemoteWebControl } from '../../../common/remote/remoteWeb.ts';
import { getEditParams, getFileEntries, setEditParams } from '../../store/index.ts';
import { idForPath } from '../listing/fileIds.ts';
import { broadcastRemoteJson } from '../phones.ts';
import { ACTIONS_WITH_VALUES, controlsOf, controlsToCome } from './jobs.ts';
import { cropJsonOf, layCropOver, sanitizeRemoteCropForFile } from './sessions.ts';

interface RemoteEditCommit {
  seq: number;
  reason: string;
  requestedAt?: number;
}

/** The commits that are not stored yet, by path. A newer commit of a file replaces the older one. */
const pending = new Map<string, RemoteEditCommit>();
let isPumping = false;

/**
 * Stores the sliders and the crop that phones have set in a file: before it returns, unless another commit is being
 * stored.
 */
export function enqueueRemoteEditCommit(filePath: string, commit: RemoteEditCommit): void {
  pending.set(filePath, { ...commit, requestedAt: Date.now() });
  void pumpRemoteEditCommitQueue();
}

/** Stores nothing unless a commit of the file is waiting. */
export function flushRemoteEditCommitForPath(filePath: string): void {
  if (pending.has(filePath)) storePhoneEdits(filePath, 'flush');
}

export function flushRemoteEditCommits(): void {
  for (const [filePath, commit] of pending) store(filePath, commit);
}

/** Stores the sliders and the crop of a file without waiting for the hidden editor. */
export const storePhoneEdits = (filePath: string, reason: string) =>
  store(filePath, { seq: Date.now(), reason });

async function pumpRemoteEditCommitQueue(): Promise<void> {
  if (isPumping) return;
  isPumping = true;
  for (const [filePath, commit] of pending) {
    store(filePath, commit);
    await nextTurn();
  }
  isPumping = false;
}

function store(filePath: string, { seq, reason, requestedAt }: RemoteEditCommit): void {
  pending.delete(filePath);
  // The file may have left the library while the commit waited.
  if (getFileEntries([filePath]).length === 0) return;
  const fileId = idForPath(filePath);
  try {
    persistPhoneEdits(filePath);
    broadcastRemoteJson({ type: 'params-commit-saved', fileId, seq, reason, requestedAt });
  } catch (error) {
    console.error(`[remote-web] the edit of ${filePath} could not be stored:`, error);
    broadcastRemoteJson({ type: 'params-commit-failed', fileId, error: messageOf(error) });
  }
}

function persistPhoneEdits(filePath: string): void {
  const row = getEditParams(filePath);
  const { paramsJson, cropJson } = withControls(row, controlsOf(filePath), filePath);
  if (row ? isSameEdit(row, { paramsJson, cropJson }) : isNothing({ paramsJson, cropJson })) return;

  setEditParams(filePath, paramsJson, cropJson);
  broadcastAll('onEditParamsUpdated', {
    filePath,
    deleted: false,
    paramsJson,
    ...(cropJson !== (row?.cropJson ?? null) && { cropJson }),
    source: 'remote-web-commit',
  });
}

/**
 * Answers the edit to store when the hidden editor stores one, or removes it (`payload` is null). That editor may be
 * far behind the phones. So the values that they have set since are laid over its edit, or older values would replace
 * newer ones that are stored already.
 */
export function withPhoneEditsToCome(filePath: string, payload: EditPayload | null): EditPayload | null {
  const latest = withControls(payload, controlsToCome(filePath), filePath);
  if (!payload) return isNothing(latest) ? null : latest;
  return isSameEdit(payload, latest) ? payload : latest;
}

const isSameEdit = (one: EditPayload, other: EditPayload) => editsEqual(editOfRow(one), editOfRow(other));
const isNothing = (payload: EditPayload) => editsEqual(editOfRow(payload), editOfRow(null));

/** Lays over an edit what phones have asked for, as far as that needs no editor: sliders, crop and resets. */
function withControls(
  edit: EditPayload | null,
  controls: readonly RemoteWebControl[],
  filePath: string,
): EditPayload {
  let params = parseRecordJson(edit?.paramsJson) ?? {};
  let cropState: UnknownRecord | null = parseRecordJson(edit?.cropJson);
  for (const control of controls) {
    if (control.action === 'reset-all') {
      params = {};
      cropState = { ...NO_CROP, ...pick(cropState ?? {}, DECODE_SETTING_KEYS) };
    } else if (ACTIONS_WITH_VALUES.includes(control.action)) {
      params = {
        ...params,
        ...omit<RemoteParams, 'baseRotation90'>({ ...control.params }, ['baseRotation90']),
      };
      if (control.crop) cropState = layCropOver(cropState, control.crop);
    }
  }
  // A stored crop that can't be parsed stays as it is.
  const cropJson = cropJsonOf(sanitizeRemoteCropForFile(filePath, cropState)) ?? edit?.cropJson ?? null;
  return { paramsJson: JSON.stringify(params), cropJson };
}
