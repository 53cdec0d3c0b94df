// What passes between phones and the desktop's editors. Only the hidden editor sends phones pictures of a still.
import { uniq } from 'es-toolkit';
import { broadcastAll } from '../../../bridge/main/index.ts';
import { parseRecordJson } from '../../../common/base/json.ts';
import { DEFAULT_PARAMS, type EditParamsRow, type EditPayload } from '../../../common/edit/editParams.ts';
import { idForPath } from '../listing/fileIds.ts';
import { broadcastRemoteJson, connectedPhones } from '../phones.ts';
import { previewStateForRenderedBuffer } from '../pictures/preview.ts';
import { forgetPhoneEdits, giveWayToDesk, isCropToCome, slidersToCome } from './jobs.ts';
import { changeBetween, noteDeskChange } from './newerChanges.ts';
import { readRemoteBaseRotation90, readRemoteCropJson, safeParams, updateSession } from './sessions.ts';
import { deliverNext, showInWorkerAgain } from './worker.ts';

export const selectedFiles = () => uniq(connectedPhones().flatMap(({ selectedPath }) => selectedPath ?? []));

/**
 * Tells all editors which files phones have selected. The hidden editor then pushes what it shows of them; any other
 * editor that has one of them open saves it soon after each change.
 */
export const announceSelectedFiles = () => broadcastAll('onRemoteWebSelectedFiles', selectedFiles());

export function pushRemoteParamsFromPc(filePath: string, paramsJson: string, cropJson: string | null): void {
  const sliders = parseRecordJson(paramsJson);
  if (!sliders) return;
  // The hidden editor may still report an earlier position of a slider that the finger has moved on since.
  const params = { ...safeParams(sliders), ...slidersToCome(filePath) };
  updateSession(filePath, { params, cropState: parseRecordJson(cropJson) });
  broadcastRemoteJson({
    type: 'params-updated',
    fileId: idForPath(filePath),
    params: { ...params, baseRotation90: readRemoteBaseRotation90(filePath) },
    ...(!isCropToCome(filePath) && { cropJson: readRemoteCropJson(filePath) }),
    source: 'pc',
  });
}

interface DeskEdit {
  before: EditParamsRow | null;
  /** Null when the stored edit was removed. */
  edit: EditPayload | null;
  /** Whether the user has discarded the whole edit. */
  isReset?: boolean | undefined;
  /** Missing when the edit was changed just now. */
  changedAt?: number | undefined;
}

/** To be called when an edit was stored or removed at the desk. Nothing older that phones ask for replaces it. */
export function noteDeskEdit(filePath: string, { before, edit, isReset = false, changedAt }: DeskEdit): void {
  const change = changeBetween(before, edit);
  noteDeskChange(filePath, before, isReset ? null : change.settings, changedAt);
  if (isReset) forgetPhoneEdits(filePath);
  else giveWayToDesk(filePath, change, edit);
  deliverNext();
  tellPhonesOfDesk(filePath, edit);
}

/** The hidden editor would not tell all phones: it sends only the values of the still that it has open. */
function tellPhonesOfDesk(filePath: string, edit: EditPayload | null): void {
  if (!selectedFiles().includes(filePath)) return;
  const params = { ...DEFAULT_PARAMS, ...parseRecordJson(edit?.paramsJson) };
  pushRemoteParamsFromPc(filePath, JSON.stringify(params), edit?.cropJson ?? null);
  showInWorkerAgain(filePath);
}

export function pushRemotePreviewFromPc(filePath: string, base64: string, paramsJson: string): void {
  const watching = connectedPhones().filter(({ selectedPath }) => selectedPath === filePath);
  const jpeg = Buffer.from(watching.length > 0 ? base64 : '', 'base64');
  if (jpeg.length === 0) return;
  const sliders = parseRecordJson(paramsJson);
  const announcement = {
    type: 'preview-begin',
    fileId: idForPath(filePath),
    seq: Date.now(),
    source: 'pc',
    previewState: previewStateForRenderedBuffer(jpeg),
    ...(sliders && { params: safeParams(sliders) }),
  } as const;
  for (const phone of watching) phone.sendFrame({ announcement, jpeg });
}
