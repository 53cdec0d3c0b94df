import { isPositiveNumber } from '../base/numbers.ts';
import type { FramePosition, FrameSampling } from './frameExtraction.ts';

/** A range's last frame must not be lost to rounding. */
const END_TOLERANCE_SEC = 1e-9;
/** Players tell their time in whole microseconds, which can fall just short of a frame's beginning. */
const FRAME_TOLERANCE = 1e-3;

/** When the frame begins that a player shows at this time. The nearest beginning may be that of the next one. */
export const startOfShownFrame = (seconds: number, fps: number) =>
  Math.floor(seconds * fps + FRAME_TOLERANCE) / fps;

/** The frames at every interval from the start of each range, none twice and none behind the clip's last. */
export function calculateVideoFramePositions(sampling: FrameSampling): FramePosition[] {
  const { intervalSec, fps, durationSec } = sampling;
  if (![intervalSec, fps, durationSec].every(isPositiveNumber)) return [];
  const ranges = sampling.ranges.length > 0 ? sampling.ranges : [{ startSec: 0, endSec: durationSec }];
  const lastFrame = Math.max(0, Math.round(durationSec * fps) - 1);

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
