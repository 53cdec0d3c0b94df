/*
 * Keeps the RAW settings and the measured camera matches as JSON in the settings store. Both are
 * normalized on reading as well as before writing, so callers never handle the raw stored value.
 */
import { normalizeRawSettings, type RawSettings } from '../../common/decoding/rawSettings.ts';
import { normalizeRawCameraMatch, type RawCameraMatch } from '../../common/edit/cameraMatch.ts';
import {
  rawCameraMatchSettingKey,
  readJsonSetting,
  resolveVariantSourcePath,
  setSetting,
} from '../store/index.ts';

const RAW_SETTINGS_KEY = 'rawProcessing';

export const readRawSettings = (): RawSettings => normalizeRawSettings(readJsonSetting(RAW_SETTINGS_KEY));

export function changeRawSettings(patch: Partial<RawSettings>): RawSettings {
  // The patch goes over what is stored, and the sum is normalized, so fields that the patch leaves
  // out keep their values.
  const settings = normalizeRawSettings({ ...readRawSettings(), ...patch });
  setSetting(RAW_SETTINGS_KEY, JSON.stringify(settings));
  return settings;
}

export function readCameraMatch(filePath: string, matchKey: string): RawCameraMatch | null {
  return normalizeRawCameraMatch(readJsonSetting(rawCameraMatchSettingKey(filePath, matchKey)));
}

/** False when nothing was stored. */
export function storeCameraMatch(displayPath: unknown, matchKey: unknown, measured: unknown): boolean {
  const match = normalizeRawCameraMatch(measured);
  if (!match || !isFilledText(displayPath) || !isFilledText(matchKey)) return false;
  // Stored under the resolved source path, whereas readCameraMatch takes its path as given.
  setSetting(
    rawCameraMatchSettingKey(resolveVariantSourcePath(displayPath), matchKey),
    JSON.stringify(match),
  );
  return true;
}

const isFilledText = (value: unknown): value is string => typeof value === 'string' && value !== '';
