/*
 * Keeps the list of LUT folders as JSON in one setting; on reading, stored entries that aren't
 * strings are dropped.
 */
import { isString } from 'es-toolkit';
import { readJsonSetting, setSetting } from '../store/index.ts';

const SETTING = 'lutFolders';

/** In the order in which they were registered. */
export function getLutFolders(): string[] {
  const stored = readJsonSetting(SETTING);
  return Array.isArray(stored) ? stored.filter(isString) : [];
}

export const saveLutFolders = (folders: readonly string[]) => setSetting(SETTING, JSON.stringify(folders));
