import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type Directory, numbersOf, textOf } from '../../containers/index.ts';

const LATITUDE = { value: 2, reference: 1, negative: 'S', most: 90 };
const LONGITUDE = { value: 4, reference: 3, negative: 'W', most: 180 };

/** In degrees. Cameras that haven't found their position yet write 0, 0. */
export function readPosition(gps: Directory | null): Pick<FileMetadata, 'latitude' | 'longitude'> {
  const latitude = gps && degreesIn(gps, LATITUDE);
  const longitude = gps && degreesIn(gps, LONGITUDE);
  const isKnown = latitude !== null && longitude !== null && (latitude !== 0 || longitude !== 0);
  return isKnown ? { latitude, longitude } : {};
}

function degreesIn(gps: Directory, { value, reference, negative, most }: typeof LATITUDE): number | null {
  const [degrees = Number.NaN, minutes = 0, seconds = 0] = numbersOf(gps, value, 3);
  const size = degrees + (minutes || 0) / 60 + (seconds || 0) / 3600;
  if (!(size >= 0 && size <= most)) return null;
  return textOf(gps, reference)?.toUpperCase().startsWith(negative) ? -size : size;
}
