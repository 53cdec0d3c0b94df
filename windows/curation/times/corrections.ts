import { parseCreationTimeToEpochMs } from '../../../common/metadata/captureTime.ts';
import type { TimeOverride } from '../../../common/metadata/timeOverride.ts';
import { formatEpochMsAsWallTime, parseDateTimeInputToWallTime } from '../../state/index.ts';

/** The year of the oldest photograph. It rejects years that are only half typed. */
const EARLIEST = '1826';

/** The capture time that a field for date and time holds; null while it is none. */
export function readTypedTime(input: string): string | null {
  const wallTime = parseDateTimeInputToWallTime(input);
  return wallTime && wallTime >= EARLIEST ? wallTime : null;
}

/**
 * By how many milliseconds the clock was wrong, when the anchor's time is to become the typed one; null when the anchor
 * has no time. It is the difference of two instants: with a change to summer time between them, wall clocks differ by
 * an hour more or less.
 */
export function clockError(anchorTime: string | null | undefined, typedTime: string): number | null {
  const anchor = parseCreationTimeToEpochMs(anchorTime);
  const typed = parseCreationTimeToEpochMs(typedTime);
  // A typed time has whole seconds. With the anchor's fraction in the difference, other files could end up a second
  // off.
  return anchor === null || typed === null ? null : typed - Math.floor(anchor / 1000) * 1000;
}

/** A file's time after correcting the clock's error; the typed time when the file or the anchor has no time. */
export function correctedTime(
  currentTime: string | null | undefined,
  error: number | null,
  typedTime: string,
): Pick<TimeOverride, 'overriddenCreationTime' | 'source'> {
  const current = parseCreationTimeToEpochMs(currentTime);
  if (error === null || current === null) return { overriddenCreationTime: typedTime, source: 'manual' };
  return { overriddenCreationTime: formatEpochMsAsWallTime(current + error), source: 'bulk-shift' };
}
