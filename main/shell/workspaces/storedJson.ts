import { getSetting } from '../../store/index.ts';

/** What this application has stored under the key. A setting that is missing or damaged reads as null. */
export function storedJson<Value>(key: string): Value | null {
  try {
    return JSON.parse(getSetting(key) ?? 'null');
  } catch {
    return null;
  }
}
