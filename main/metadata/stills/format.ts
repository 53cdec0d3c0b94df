import { exposureTime } from '../../../common/metadata/exposureTime.ts';

/** The texts of a record, as they are shown. */

export const aperture = (fNumber: number) =>
  fNumber > 0 ? `f/${decimals(fNumber, fNumber < 1 ? 2 : 1)}` : null;

export const millimetres = (length: number) => (length > 0 ? `${decimals(length, 1)} mm` : null);

export const metres = (distance: number) => (distance > 0 ? `${decimals(distance, 4)} m` : null);

/** At most so many, without trailing zeros. */
export const decimals = (value: number, most: number) => String(Number(value.toFixed(most)));

/**
 * Exif also has exposure time and aperture on logarithmic scales. A value far outside these was written in another
 * unit.
 */
export const exposureTimeOfApex = (value: number) =>
  Math.abs(value) <= 20 ? exposureTime(2 ** -value) : null;
export const apertureOfApex = (value: number) => (Math.abs(value) <= 20 ? aperture(2 ** (value / 2)) : null);

/** The highest number that fits in Exif's first tag stands for all that don't. */
export const iso = (speed: number) => (speed >= 1 && speed !== 65535 ? String(Math.round(speed)) : null);
