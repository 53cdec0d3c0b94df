import { parseTypedNumber } from '../../../common/base/numbers.ts';

/** How far in time a photo is from the track. */
export function formatDelta(milliseconds: number | null): string {
  if (milliseconds === null) return '-';
  return milliseconds < 1000 ? `${milliseconds} ms` : `${(milliseconds / 1000).toFixed(1)} s`;
}

export function formatCoords(latitude: number | null, longitude: number | null): string {
  if (latitude === null || longitude === null) return '-';
  return `${latitude.toFixed(6)}, ${longitude.toFixed(6)}`;
}

const wholeNumberIn = (text: string) => Math.trunc(parseTypedNumber(text) ?? 0);

/** What a field for the clock's error holds, in seconds. */
export const readOffset = wholeNumberIn;

export const DEFAULT_TOLERANCE = 90;

/** What a field for the tolerance holds, in seconds. */
export const readTolerance = (text: string) => Math.max(1, wholeNumberIn(text) || DEFAULT_TOLERANCE);
