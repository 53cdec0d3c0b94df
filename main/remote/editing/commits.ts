// Stores the sliders and crops that phones have set, without waiting for the hidden editor, which may be far behind.
// This happens as soon as a finger lets go of a slider, and also when a phone disconnects, the server stops or the
// hidden editor fails. The hidden editor later stores the same edit again, complete and with its pictures.
import { omit, pick } from 'es-toolkit';
import { broadcastAll } from '../../../bridge/main/index.ts';
import { messageOf } from '../../../common/base/errors.ts';
import { parseRecordJson, type UnknownRecord } from '../../../common/base/json.ts';
import { DECODE_SETTING_KEYS, parseCropSettings } from '../../../common/edit/cropState.ts';
import { editOfRow, editsEqual } from '../../../common/edit/edit.ts';
import { type EditPayload, normalizeEditParams } from '../../../common/edit/editParams.ts';
import { rotateKeystoneForQuarterTurn } from '../../../common/edit/geometry.ts';
import { NO_CROP } from '../../../common/remote/crop.ts';
import type { RemoteParams } from '../../../common/remote/messages.ts';
import type { RemoteWebControl } from '../../../common/remote/remoteWeb.ts';
import { getEditParams, getFileEntries, setEditParams } from '../../store/index.ts';
import { idForPath } from '../listing/fileIds.ts';
import { broadcastRemoteJson } from '../phones.ts';
import { controlsOf, controlsToCome } from './jobs.ts';
import { ACTIONS_WITH_VALUES } from './newerChanges.ts';
import { cropJsonOf, layCropOver, sanitizeRemoteCropForFile } from './sessions.ts';

interface RemoteEditCommit {
  seq: number;
  reason: string;
  requestedAt?: number;
}

/** Stores the sliders and the crop of a file without waiting for the hidden editor. */
export const storePhoneEdits = (filePath: string, reason: string) =>
  storeCommit(filePath, { seq: Date.now(), reason });

/**
 * Stores the sliders, crops and resets that phones have asked for in a file, and tells phones that the edit is stored,
 * so that they get a new thumbnail. Answers whether it could be stored.
 */
export function storeCommit(filePath: string, commit: RemoteEditCommit): boolean {
  const isStored = storeReleased(filePath);
  if (isStored) broadcastRemoteJson({ type: 'params-commit-saved', fileId: idForPath(filePath), ...commit });
  return isStored;
}

/**
 * Stores the same as `storeCommit` while the photo is still being edited. Phones need no new thumbnail yet, so they are
 * told only of a failure.
 */
export function storeReleased(filePath: string): boolean {
  // The photo may have left the library since a phone changed it.
  if (getFileEntries([filePath]).length === 0) return false;
  try {
    persistPhoneEdits(filePath);
    return true;
  } catch (error) {
    console.error(`[remote-web] the edit of ${filePath} could not be stored:`, error);
    broadcastRemoteJson({
      type: 'params-commit-failed',
      fileId: idForPath(filePath),
      error: messageOf(error),
    });
    return false;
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

const turnsOf = (cropState: UnknownRecord | null) => parseCropSettings(cropState).baseRotationDelta90;

/** A phone knows no keystone. So it turns along here when a phone turns the picture. */
function withKeystoneTurned(params: UnknownRecord, turns: number): UnknownRecord {
  const { transformH, transformV } = normalizeEditParams(params);
  if (turns === 0 || (transformH === 0 && transformV === 0)) return params;
  return { ...params, ...rotateKeystoneForQuarterTurn({ transformH, transformV }, turns) };
}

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
    } else if (control.action === 'take-stored') {
      const stored = getEditParams(filePath);
      params = parseRecordJson(stored?.paramsJson) ?? {};
      cropState = parseRecordJson(stored?.cropJson);
    } else if (ACTIONS_WITH_VALUES.includes(control.action)) {
      const cropped: UnknownRecord | null = control.crop ? layCropOver(cropState, control.crop) : cropState;
      params = {
        ...withKeystoneTurned(params, turnsOf(cropped) - turnsOf(cropState)),
        ...omit<RemoteParams, 'baseRotation90'>({ ...control.params }, ['baseRotation90']),
      };
      cropState = cropped;
    }
  }
  // A stored crop that can't be parsed stays as it is.
  const cropJson = cropJsonOf(sanitizeRemoteCropForFile(filePath, cropState)) ?? edit?.cropJson ?? null;
  return { paramsJson: JSON.stringify(params), cropJson };
}
