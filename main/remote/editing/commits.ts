// Stores what phones commit, one file in each turn of the event loop. The worker stores the same edit again, whole and
// with its pictures, but what is stored here is safe even when the worker never gets to it.
import { setImmediate as nextTurn } from 'node:timers/promises';
import { omit } from 'es-toolkit';
import { broadcastAll } from '../../../bridge/main/index.ts';
import { messageOf } from '../../../common/base/errors.ts';
import { parseRecordJson } from '../../../common/base/json.ts';
import type { CropState } from '../../../common/edit/cropState.ts';
import { editOfRow, editsEqual } from '../../../common/edit/edit.ts';
import type { EditPayload } from '../../../common/edit/editParams.ts';
import type { RemoteParams } from '../../../common/remote/messages.ts';
import type { RemoteWebControl } from '../../../common/remote/remoteWeb.ts';
import { getEditParams, getFileEntries, setEditParams } from '../../store/index.ts';
import { idForPath } from '../listing/fileIds.ts';
import { broadcastRemoteJson } from '../phones.ts';
import { cropJsonOf, layCropOver, layCropOverStored, sanitizeRemoteCropForFile } from './sessions.ts';

/** Those that bring sliders or a crop. */
export const ACTIONS_WITH_VALUES = ['set-params', 'set-crop-state', 'confirm-crop', 'save-current'];

interface RemoteEditCommit {
  params: RemoteParams;
  /** Missing when the stored one is to stay. */
  cropState?: CropState | null;
  seq: number;
  reason: string;
  requestedAt?: number;
}

/** By path. A newer commit takes the place of the older one. */
const pending = new Map<string, RemoteEditCommit>();
let isPumping = false;

/** Into an idle queue, the commit is stored before this returns. */
export function enqueueRemoteEditCommit(filePath: string, commit: RemoteEditCommit): void {
  pending.set(filePath, { ...pending.get(filePath), ...commit, requestedAt: Date.now() });
  void pumpRemoteEditCommitQueue();
}

/** Stores nothing unless a commit of the file is waiting. */
export function flushRemoteEditCommitForPath(filePath: string): void {
  const commit = pending.get(filePath);
  if (commit) store(filePath, { ...commit, seq: Date.now(), reason: 'flush', requestedAt: undefined });
}

export function flushRemoteEditCommits(): void {
  for (const [filePath, commit] of pending) store(filePath, commit);
}

/**
 * The sliders and the crop of controls that the worker has yet to store, in their order. It may still be starting, or
 * busy for longer than a stop can wait.
 */
export function storeLiveValues(controls: readonly RemoteWebControl[]): void {
  const byPath = new Map<string, Pick<RemoteWebControl, 'params' | 'crop'>>();
  for (const { filePath, action, params, crop } of controls) {
    const before = byPath.get(filePath);
    if (action === 'reset-all') byPath.delete(filePath);
    else if (ACTIONS_WITH_VALUES.includes(action))
      byPath.set(filePath, {
        params: { ...before?.params, ...params },
        crop: crop ? layCropOver(before?.crop, crop) : before?.crop,
      });
  }
  for (const [filePath, { params = {}, crop }] of byPath) {
    const cropState = crop && layCropOverStored(filePath, crop);
    store(filePath, { params, cropState, seq: Date.now(), reason: 'stop' });
  }
}

async function pumpRemoteEditCommitQueue(): Promise<void> {
  if (isPumping) return;
  isPumping = true;
  for (const [filePath, commit] of pending) {
    store(filePath, commit);
    await nextTurn();
  }
  isPumping = false;
}

function store(filePath: string, commit: RemoteEditCommit): void {
  pending.delete(filePath);
  // It may have left the library while the commit waited.
  if (getFileEntries([filePath]).length === 0) return;
  try {
    persistRemoteEditParams(filePath, commit);
    const { seq, reason, requestedAt } = commit;
    broadcastRemoteJson({
      type: 'params-commit-saved',
      fileId: idForPath(filePath),
      seq,
      reason,
      requestedAt,
    });
  } catch (error) {
    console.error(`[remote-web] the edit of ${filePath} could not be stored:`, error);
    broadcastRemoteJson({
      type: 'params-commit-failed',
      fileId: idForPath(filePath),
      error: messageOf(error),
    });
  }
}

function persistRemoteEditParams(filePath: string, { params, cropState }: RemoteEditCommit): void {
  const row = getEditParams(filePath);
  const sliders = { ...parseRecordJson(row?.paramsJson), ...omit(params, ['baseRotation90']) };
  const newCrop = cropState === undefined ? {} : { cropJson: cropJsonOf(cropState) };
  const payload = { paramsJson: JSON.stringify(sliders), cropJson: row?.cropJson ?? null, ...newCrop };
  if (editsEqual(editOfRow(payload), editOfRow(row))) return;

  setEditParams(filePath, payload.paramsJson, sanitizedCropJsonOf(filePath, payload));
  const { paramsJson } = payload;
  broadcastAll('onEditParamsUpdated', {
    filePath,
    deleted: false,
    paramsJson,
    ...newCrop,
    source: 'remote-web-commit',
  });
}

/** A text that can't be read stays as it is. */
function sanitizedCropJsonOf(filePath: string, { cropJson }: EditPayload): string | null {
  return cropJsonOf(sanitizeRemoteCropForFile(filePath, parseRecordJson(cropJson))) ?? cropJson;
}
