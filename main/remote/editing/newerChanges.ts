// No older value may replace a newer one. So it is noted when each setting of a photo's edit was last changed, and from
// where. What a phone asks for is relieved of the settings that were changed elsewhere since: a message that the phone
// has kept until it had a connection, and a job that still waits for the hidden editor.
import { isEqual, omit, omitBy } from 'es-toolkit';
import { asObject, parseRecordJson, type UnknownRecord } from '../../../common/base/json.ts';
import { LruCache } from '../../../common/base/lruCache.ts';
import { AUTO_TONE_KEYS } from '../../../common/edit/autoToneLayer.ts';
import { cropRectsNearlyEqual, rotateCropRectForQuarterTurn } from '../../../common/edit/crop.ts';
import { type Edit, editOfRow, withCameraCrop } from '../../../common/edit/edit.ts';
import {
  CROP_AZ_KEYS,
  type EditParamsRow,
  type EditPayload,
  editParamsRecord,
  normalizeEditParams,
} from '../../../common/edit/editParams.ts';
import type { RemoteParams } from '../../../common/remote/messages.ts';
import { getEditParams } from '../../store/index.ts';
import type { NewPaths } from '../listing/fileIds.ts';

/** Actions that bring values of sliders or of a crop. */
export const ACTIONS_WITH_VALUES = ['set-params', 'set-crop-state', 'confirm-crop', 'save-current'];

/**
 * What counts as one setting beside each slider: the crop with its shape, its turns and the sliders of the crop tool, and
 * all curves together.
 */
export const CROP = 'crop';
export const ANYTHING = 'anything';
const [CURVES, AUTO_TONE] = ['curves', 'auto tone'];

interface Request {
  action?: string | undefined;
  params?: RemoteParams | undefined;
  crop?: UnknownRecord | undefined;
  reason?: string | undefined;
}

const CROP_KEYS: readonly string[] = [...CROP_AZ_KEYS, 'baseRotation90'];

/** The setting that a slider belongs to. */
export const settingOf = (key: string) => (CROP_KEYS.includes(key) ? CROP : key);

/** The settings that a request changes. */
export function settingsOf({ action = 'set-params', params = {}, crop }: Request): string[] {
  if (ACTIONS_WITH_VALUES.includes(action))
    return [...Object.keys(params).map(settingOf), ...(crop ? [CROP] : [])];
  if (action.endsWith('-history')) return [];
  if (action === 'reset-all' || action === 'take-stored') return [ANYTHING];
  if (action.startsWith('auto')) return [...AUTO_TONE_KEYS, CURVES, AUTO_TONE];
  if (action.startsWith('tone-')) return [CURVES];
  return action.startsWith('geometry-auto') ? [CROP] : [];
}

/** What is left of a request without some settings. Null for one that can only be carried out as a whole. */
export function withoutSettings<Asked extends Request>(
  asked: Asked,
  isLeftOut: (setting: string) => boolean,
): Asked | null {
  if (!ACTIONS_WITH_VALUES.includes(asked.action ?? 'set-params'))
    return settingsOf(asked).some(isLeftOut) ? null : asked;
  const params = omitBy(asked.params ?? {}, (_value, key) => isLeftOut(settingOf(key)));
  // The reason may tell that a crop comes along.
  const others = asked.crop && isLeftOut(CROP) ? omit(asked, ['crop', 'reason']) : asked;
  return { ...others, params } as Asked;
}

/** The settings in which two stored edits differ, and the quarter turns between them. */
export interface EditChange {
  settings: readonly string[];
  turns: number;
}

export function changeBetween(before: EditPayload | null, after: EditPayload | null): EditChange {
  const [old, now] = [editOfRow(before), editOfRow(after)];
  const turns = now.baseRotationDelta90 - old.baseRotationDelta90;
  const differIn = (...keys: (keyof Edit)[]) => keys.some((key) => !isEqual(old[key], now[key]));
  // An editor learns of the camera's own crop when it has developed the file, and then converts the stored crop.
  const cameraCrop = now.sourceCropRect ?? old.sourceCropRect;
  const cropOf = (edit: Edit) => (cameraCrop ? withCameraCrop(edit, cameraCrop) : edit).cropRect;
  const isSameCrop = cropRectsNearlyEqual(rotateCropRectForQuarterTurn(cropOf(old), turns), cropOf(now));
  const sliders = editParamsRecord.keys.filter(
    (key) => key !== 'cropSize' && old.params[key] !== now.params[key],
  );
  const settings = [
    ...sliders.map(settingOf),
    ...(isSameCrop && turns === 0 ? [] : [CROP]),
    ...(differIn('toneCurveEnabled', 'toneCurveChannels') ? [CURVES] : []),
    ...(differIn('autoTone') ? [AUTO_TONE] : []),
    ANYTHING,
  ];
  // With another crop or a new angle, the desk's crop replaces those of phones, so there is none to turn along.
  return { settings, turns: isSameCrop && old.params.rotation === now.params.rotation ? turns : 0 };
}

/** When a setting was changed, and from which device. */
export interface Change {
  time: number;
  device: string;
  /** What a phone has set the slider to. Missing where only the hidden editor can tell, as after an auto tone. */
  value?: unknown;
}
const DESK = 'desk';

interface Changes {
  /** The last reset. It counts for all settings that are missing in `bySetting`. */
  whole: Change;
  bySetting: Map<string, Change>;
}

/** By file. It is kept when the server stops, since phones may send earlier changes after its next start. */
const changesByFile = new LruCache<Changes>(() => 10_000);

/**
 * After a start, it is only known when the whole edit was last stored. Each setting that differs from no edit counts as
 * changed then. So the first call for a file must come before a change is stored, which renews that time.
 */
function changesIn(filePath: string, stored: EditParamsRow | null): Changes {
  const known = changesByFile.get(filePath);
  if (known) return known;
  const changes = noteWhole(filePath, { time: 0, device: DESK });
  const change = { time: stored?.updatedAt ?? 0, device: DESK };
  for (const setting of changeBetween(null, stored).settings) changes.bySetting.set(setting, change);
  return changes;
}

function noteWhole(filePath: string, whole: Change): Changes {
  const changes: Changes = { whole, bySetting: new Map() };
  changesByFile.set(filePath, changes);
  return changes;
}

/** Notes a change of a setting, unless another device has changed it later. */
function noteSetting({ whole, bySetting }: Changes, setting: string, change: Change): void {
  const last = bySetting.get(setting) ?? whole;
  // A time to come is from before the clock was set back.
  const isLate = last.time > change.time && last.time <= Date.now();
  // The messages of one phone come in their order, though their times are only nearly right.
  if (!isLate || last.device === change.device)
    bySetting.set(setting, isLate ? { ...change, time: last.time } : change);
}

/**
 * To be called when the desk has stored an edit in place of `before`, perhaps long after it was changed. `settings` is
 * null when all are new.
 */
export function noteDeskChange(
  filePath: string,
  before: EditParamsRow | null,
  settings: readonly string[] | null,
  changedAt = Date.now(),
): void {
  const change = { time: changedAt, device: DESK };
  if (!settings) noteWhole(filePath, change);
  else for (const setting of settings) noteSetting(changesIn(filePath, before), setting, change);
}

/**
 * Answers what to store when the desk stores an edit. An editor stores a change some time after it was made. Sliders that
 * a phone has moved since then get the phone's values, even while the finger is still on them.
 */
export function withNewerSliders(
  filePath: string,
  edit: EditPayload | null,
  changedAt = Date.now(),
): EditPayload | null {
  const params = parseRecordJson(edit?.paramsJson);
  const own: UnknownRecord = normalizeEditParams(params);
  const newer = [...(changesByFile.get(filePath)?.bySetting ?? [])].filter(
    ([key, { time, value }]) =>
      // A time to come is from before the clock was set back.
      value !== undefined && value !== own[key] && time > changedAt && time <= Date.now(),
  );
  if (newer.length === 0) return edit;
  const values = Object.fromEntries(newer.map(([key, { value }]) => [key, value]));
  return { paramsJson: JSON.stringify({ ...params, ...values }), cropJson: edit?.cropJson ?? null };
}

/** Relieves what a phone asks for of the settings that were changed elsewhere since. Null as in `withoutSettings`. */
export function withoutOutdated<Asked extends Request>(
  filePath: string,
  asked: Asked,
  made: Change,
): Asked | null {
  const changes = changesIn(filePath, getEditParams(filePath));
  const left = withoutSettings(asked, (setting) => {
    const last = changes.bySetting.get(setting) ?? changes.whole;
    return last.time > made.time && last.device !== made.device;
  });
  if (left?.action === 'reset-all') noteWhole(filePath, made);
  else
    for (const setting of left ? [...settingsOf(left), ANYTHING] : [])
      noteSetting(changes, setting, { ...made, value: asObject(left?.params)?.[setting] });
  return left;
}

export function followChanges(newPaths: NewPaths): void {
  const moved = [...newPaths].map(([filePath, newPath]) => [newPath, changesByFile.get(filePath)] as const);
  for (const filePath of newPaths.keys()) changesByFile.delete(filePath);
  for (const [newPath, changes] of moved) if (newPath && changes) changesByFile.set(newPath, changes);
}
