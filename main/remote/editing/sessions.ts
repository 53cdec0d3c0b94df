// The values that phones and editors have last set in each file, stored or not. A phone that opens a photo gets these.
import { clamp, isEqual, mapValues, omit } from 'es-toolkit';
import { asObject, parseRecordJson, type UnknownRecord } from '../../../common/base/json.ts';
import { numberField } from '../../../common/base/record.ts';
import { isHeifPath, isSupportedEditModeRawPath } from '../../../common/decoding/fileKinds.ts';
import type { CropState } from '../../../common/edit/cropState.ts';
import {
  clampToSlider,
  type EditParamsRow,
  editParamsRecord,
  isSliderKey,
} from '../../../common/edit/editParams.ts';
import { getSourceOrientationRotation90, normalizeQuarterTurns } from '../../../common/edit/geometry.ts';
import { parsePixelSize } from '../../../common/metadata/pixelSize.ts';
import { parseRemoteCrop } from '../../../common/remote/crop.ts';
import type { RemoteParams } from '../../../common/remote/messages.ts';
import { getEditParams, getFileIndexEntry } from '../../store/index.ts';
import type { NewPaths } from '../listing/fileIds.ts';

interface Session {
  /** The stored edit on which this session builds. */
  row: EditParamsRow | null;
  params?: RemoteParams;
  /** Null means that the photo has no crop. Missing means that the stored crop holds. */
  cropState?: CropState | null;
}

const sessions = new Map<string, Session>();
const finite = numberField().parse;

/** A session ends when the file's edit is stored or deleted. Otherwise the next commit would bring old values back. */
function sessionOf(filePath: string): Session {
  const row = getEditParams(filePath);
  const session = sessions.get(filePath);
  if (session && isEqual(session.row, row)) return session;
  sessions.delete(filePath);
  return { row };
}

export function updateSession(filePath: string, values: Omit<Session, 'row'>): void {
  sessions.set(filePath, { ...sessionOf(filePath), ...values });
}

export function followInSessions(newPaths: NewPaths): void {
  const before = [...sessions];
  sessions.clear();
  for (const [filePath, session] of before) {
    const newPath = newPaths.get(filePath);
    if (newPath === undefined) sessions.set(filePath, session);
    else if (newPath)
      sessions.set(newPath, { ...session, row: session.row && { ...session.row, filePath: newPath } });
  }
}

export const forgetEditSessions = () => sessions.clear();

/** What a phone may set: the sliders, within their ranges, and the quarter turns. */
export function slidersFromPhone(value: unknown): RemoteParams {
  const { fixedKelvin: _noSlider, ...given } = safeParams(value);
  return mapValues(given, (number, key) => (isSliderKey(key) ? clampToSlider(key, number ?? 0) : number));
}

/** Nothing but the finite numbers under the names of sliders, and the quarter turns. */
export function safeParams(value: unknown): RemoteParams {
  const baseRotation90 = finite(asObject(value)?.baseRotation90);
  return {
    ...editParamsRecord.parsePatch(value),
    ...(baseRotation90 === undefined ? {} : { baseRotation90 }),
  };
}

export const readPersistedParams = (filePath: string): RemoteParams =>
  editParamsRecord.parsePatch(parseRecordJson(getEditParams(filePath)?.paramsJson));

export const readRemoteParams = (filePath: string) =>
  sessionOf(filePath).params ?? readPersistedParams(filePath);

export function mergeRemoteSessionParams(filePath: string, incoming: RemoteParams): RemoteParams {
  const params = { ...readRemoteParams(filePath), ...incoming };
  updateSession(filePath, { params });
  return params;
}

export const hasSessionCrop = (filePath: string) => sessionOf(filePath).cropState !== undefined;

export function readRemoteCropRecord(filePath: string): CropState | null {
  const { row, cropState = parseRecordJson(row?.cropJson) } = sessionOf(filePath);
  return sanitizeRemoteCropForFile(filePath, cropState);
}

export const cropJsonOf = (cropState: CropState | null) => cropState && JSON.stringify(cropState);

export const readRemoteCropJson = (filePath: string) => cropJsonOf(readRemoteCropRecord(filePath));

/** A phone knows only the crop. The curves, repairs and all else that a crop state holds stay beneath it. */
export function layCropOver(cropState: UnknownRecord | null | undefined, crop: UnknownRecord): UnknownRecord {
  const known = parseRemoteCrop(crop);
  // A stored `baseRotationDelta90` would win over the turns that the phone gives.
  const beneath = 'baseRotation90' in known ? omit(cropState ?? {}, ['baseRotationDelta90']) : cropState;
  return { ...beneath, ...known };
}

/** A RAW or HEIF file stays on its embedded JPEG only where the user has chosen that. */
export function sanitizeRemoteCropForFile(filePath: string, cropState: CropState | null): CropState | null {
  const isStandIn = cropState?.engine === 'jpg' && cropState.enginePinned !== true;
  const hasOwnEngine = isSupportedEditModeRawPath(filePath) || isHeifPath(filePath);
  return isStandIn && hasOwnEngine ? { ...cropState, engine: null, enginePinned: null } : cropState;
}

/** Throws for sliders that can't be read. */
export function readStoredEdit(filePath: string): { params: UnknownRecord; cropJson: string | null } {
  const params = JSON.parse(getEditParams(filePath)?.paramsJson ?? '{}');
  return { params, cropJson: readRemoteCropJson(filePath) };
}

/** The quarter turns that the camera's orientation stands for. */
export function getRemoteSourceOrientationRotation90(filePath: string): number {
  const entry = getFileIndexEntry(filePath);
  const { w, h } = parsePixelSize(entry?.resolution) ?? { w: 0, h: 0 };
  return getSourceOrientationRotation90(entry?.orientation, w, h);
}

/** The quarter turns of the camera and the user together. */
export function readRemoteBaseRotation90(filePath: string): number {
  const source = getRemoteSourceOrientationRotation90(filePath);
  const cropState = readRemoteCropRecord(filePath);
  const delta = finite(cropState?.baseRotationDelta90);
  return normalizeQuarterTurns(
    delta === undefined ? (finite(cropState?.baseRotation90) ?? source) : source + delta,
  );
}

/** The crop state for a client that has sent sliders but no crop of its own. */
export function remoteCropForParams(
  filePath: string,
  params: RemoteParams,
  reason: string,
): CropState | null {
  if (reason === 'reset') return null;
  const size = clamp(params.cropSize ?? 100, 1, 100) / 100;
  const baseRotation90 = normalizeQuarterTurns(params.baseRotation90 ?? readRemoteBaseRotation90(filePath));
  const baseRotationDelta90 = normalizeQuarterTurns(
    baseRotation90 - getRemoteSourceOrientationRotation90(filePath),
  );
  const current = readRemoteCropRecord(filePath);
  const changesGeometry =
    size < 0.99999 || Math.abs(params.rotation ?? 0) > 0.001 || baseRotationDelta90 !== 0;
  if (!current && !changesGeometry) return null;
  return {
    ...current,
    cropRect: { x: (1 - size) / 2, y: (1 - size) / 2, w: size, h: size },
    autoCropEnabled: true,
    cropPreset: 'orig',
    cropOrientation: 'landscape',
    baseRotation90,
    baseRotationDelta90,
  };
}
