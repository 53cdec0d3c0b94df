import { isPlainObject } from 'es-toolkit';

/** A record from outside, of which nothing is known yet. */
export type UnknownRecord = Readonly<Record<string, unknown>>;

/** Null for a list and for all else that is no record. */
export const asObject = (value: unknown): UnknownRecord | null => (isPlainObject(value) ? value : null);

/** Null for a text that is missing, is no JSON or holds anything but a record. */
export function parseRecordJson(json: string | null | undefined): UnknownRecord | null {
  if (!json) return null;
  try {
    return asObject(JSON.parse(json));
  } catch {
    return null;
  }
}
