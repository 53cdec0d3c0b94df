import { parseJson } from '../../common/base/json.ts';
import { statement } from './connection.ts';
import { storeWork } from './userWork.ts';

const readOne = statement<[key: string], { value: string | null }>(
  'SELECT value FROM settings WHERE key = ?',
);

const storeOne = statement<[key: string, value: string]>(`
  INSERT INTO settings (key, value) VALUES (?, ?)
  ON CONFLICT (key) DO UPDATE SET value = excluded.value WHERE value IS NOT excluded.value`);

const deleteWithPrefix = statement<[{ prefix: string }]>(
  'DELETE FROM settings WHERE substr(key, 1, length(@prefix)) = @prefix',
);

/** Null when nothing is stored; the empty text is a value. */
export function getSetting(key: string): string | null {
  return readOne.get(key)?.value ?? null;
}

/** What a setting says that holds JSON; null when nothing is stored or the text is damaged. */
export function readJsonSetting(key: string): unknown {
  return parseJson(getSetting(key));
}

export function setSetting(key: string, value: string): void {
  storeWork(() => storeOne.run(key, value));
}

/** Deletes every setting whose key begins with exactly this text, and says how many there were. */
export function deleteSettingsByPrefix(prefix: string): number {
  return deleteWithPrefix.run({ prefix }).changes;
}
