/** A longer silence ends a movement. */
export const WHEEL_PAUSE_MS = 80;
/**
 * How far a trackpad scrolls for one step. A notch of a mouse wheel is further, except on a Mac, where a slow one is
 * only some 4 pixels.
 */
const STEP_PX = 50;
const SLOW_NOTCH_PX = 4;
/**
 * How far a pinch goes for one step: so much stands for a tenth more. A pinch on a trackpad arrives as a wheel with
 * Ctrl.
 */
const PINCH_STEP_PX = 10;
const MAX_PINCH_PX = 30;

type Turn = Pick<WheelEvent, 'deltaY' | 'deltaMode' | 'ctrlKey' | 'timeStamp'>;

let lastTurnAt = -Infinity;
let travelled = 0;

/**
 * What a turn of the wheel does to a value that changes in steps: 1 for a step down, -1 for a step up, 0 for none yet. A
 * mouse sends an event for each notch, but a trackpad sixty a second, which go on after the fingers have left it.
 */
export function wheelStep(turn: Turn, amount = turn.deltaY): -1 | 0 | 1 {
  const hasPaused = turn.timeStamp - lastTurnAt > WHEEL_PAUSE_MS;
  lastTurnAt = turn.timeStamp;
  if (amount === 0) return 0;
  if (hasPaused || amount * travelled < 0) travelled = 0;
  travelled += amount;

  const size = Math.abs(amount);
  const isSlowNotch = hasPaused && size >= SLOW_NOTCH_PX;
  // A wheel that Windows has set to scroll by pages counts these instead of pixels.
  const isPage = turn.deltaMode !== 0;
  const stepPx = turn.ctrlKey && size < MAX_PINCH_PX ? PINCH_STEP_PX : STEP_PX;
  if (!isSlowNotch && !isPage && Math.abs(travelled) < stepPx) return 0;
  travelled = 0;
  return amount > 0 ? 1 : -1;
}
