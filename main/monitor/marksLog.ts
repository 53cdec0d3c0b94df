import { recordProcessMonitorEvent } from './processLog.ts';

interface Decision {
  /** How many photos. */
  photos: number;
  /** A folder, or the first of the photos. */
  from: string;
  to?: string;
  why: string;
}

/**
 * Notes in `marks.log` where the marks of photos have gone, and why. When a user misses stars, it tells which of our
 * decisions took them away.
 */
export function logMarks(event: 'moved' | 'kept' | 'copied' | 'dropped', decision: Decision): void {
  if (decision.photos > 0) recordProcessMonitorEvent('marks', event, { ...decision });
}
