/*
 * Turns the GPS tags into signed decimal degrees, and gives an empty record unless both
 * coordinates are there and plausible.
 */
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type Directory, numbersOf, textOf } from '../../containers/index.ts';

const LATITUDE = { value: 2, reference: 1, negative: 'S' };
const LONGITUDE = { value: 4, reference: 3, negative: 'W' };

type Position = Pick<FileMetadata, 'latitude' | 'longitude'>;

export function readPosition(gps: Directory | null): Position {
  return gps ? positionOf(degreesIn(gps, LATITUDE), degreesIn(gps, LONGITUDE)) : {};
}

/** In degrees; empty for what is no place. Cameras that haven't found their position yet write 0, 0. */
export function positionOf(latitude: number | null, longitude: number | null): Position {
  // Since -0 equals 0 here, 0 S, 0 W is dropped as well.
  if (latitude === null || longitude === null || (latitude === 0 && longitude === 0)) return {};
  return Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180 ? { latitude, longitude } : {};
}

function degreesIn(gps: Directory, { value, reference, negative }: typeof LATITUDE): number | null {
  // Missing degrees become NaN, which fails the test below; missing minutes or seconds are just 0.
  const [degrees = Number.NaN, minutes = 0, seconds = 0] = numbersOf(gps, value, 3);
  // 55, 30 and 36 give 55 + 0.5 + 0.01 = 55.51, or -55.51 with "S". The || also turns NaN into 0.
  const size = degrees + (minutes || 0) / 60 + (seconds || 0) / 3600;
  if (!(size >= 0)) return null;
  return textOf(gps, reference)?.toUpperCase().startsWith(negative) ? -size : size;
}
