import { deleteSettingsByPrefix } from '../settings.ts';

/** The setting that holds one of a file's camera matches. */
export function rawCameraMatchSettingKey(filePath: string, matchKey: string): string {
  return `raw-camera-match-v1:${filePath}|${matchKey}`;
}

export function deleteRawCameraMatchForFile(filePath: string): void {
  deleteSettingsByPrefix(rawCameraMatchSettingKey(filePath, ''));
}
