import { round } from 'es-toolkit';

const NOMINAL_RATES = [24, 25, 30, 50, 60, 100, 120, 240];

/**
 * Frames of phones come a little late, so each of their clips has a rate of its own, such as 29.987505 in place of 30. Rates
 * that are unusual stay as they are.
 */
export function nominalRate(fps: string): string {
  const rate = Number(fps);
  const nominal = NOMINAL_RATES.find((each) => Math.abs(rate - each) < 0.02 * each);
  if (!nominal) return fps;
  // American television has 1000 frames in the time of 1001.
  const ofTelevision = nominal / 1.001;
  const isOfTelevision = nominal % 25 > 0 && Math.abs(rate - ofTelevision) < 0.01;
  return String(isOfTelevision ? round(ofTelevision, 6) : nominal);
}
