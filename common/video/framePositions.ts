import { isPositiveNumber } from '../base/numbers.ts';
import type { ClipTiming, FramePosition, FrameSampling } from './frameExtraction.ts';

/** A range's last frame must not be lost to rounding. */
const END_TOLERANCE_SEC = 1e-9;
/** How late a frame may begin: clips, players and rates such as "29.97" round. */
export const TIME_ERROR_SEC = 0.001;

/** The number of the frame that a player shows at this time: at the clip's end, its last. */
export function numberOfShownFrame(seconds: number, timing: ClipTiming): number {
  return Math.min(lastFrameOf(timing), Math.floor((seconds + TIME_ERROR_SEC) * timing.fps));
}

const lastFrameOf = ({ fps, durationSec }: ClipTiming) => Math.max(0, Math.round(durationSec * fps) - 1);

/** The frames at every interval from the start of each range, none twice and none behind the clip's last. */
export function calculateVideoFramePositions(sampling: FrameSampling): FramePosition[] {
  const { intervalSec, fps, durationSec } = sampling;
  if (![intervalSec, fps, durationSec].every(isPositiveNumber)) return [];
  const ranges = sampling.ranges.length > 0 ? sampling.ranges : [{ startSec: 0, endSec: durationSec }];
  const lastFrame = lastFrameOf(sampling);

  const frameNumbers = new Set<number>();
  for (const { startSec, endSec } of ranges) {
    if (!Number.isFinite(startSec)) continue;
    for (let step = 0; startSec + step * intervalSec <= endSec + END_TOLERANCE_SEC; step++) {
      const frameNumber = Math.max(0, Math.round((startSec + step * intervalSec) * fps));
      if (frameNumber > lastFrame) break;
      frameNumbers.add(frameNumber);
    }
  }
  return Array.from(frameNumbers, (frameNumber) => ({ frameNumber, timeSec: frameNumber / fps }));
}
