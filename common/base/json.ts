import { isPlainObject } from 'es-toolkit';

/** A record from outside, of which nothing is known yet. */
export type UnknownRecord = Readonly<Record<string, unknown>>;

/** Null for a list and for all else that is no record. */
export const asObject = (value: unknown): UnknownRecord | null => (isPlainObject(value) ? value : null);

/** Null for a text that is missing or is no JSON. */
export function parseJson(json: string | null | undefined): unknown {
  if (!json) return null;
  try {
    return JSON.parse(json);
  } catch {
    return null;
  }
}

/** Null also for a text that holds anything but a record. */
export const parseRecordJson = (json: string | null | undefined) => asObject(parseJson(json));
