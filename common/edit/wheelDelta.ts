/*
 * Gives the step by which a control moves, with a second step for when Shift is held.
 */
import type { FocusKey } from './crop.ts';
import { DEHAZE_STEP, EXPOSURE_NUDGE_STEP, STANDARD_NUDGE_STEP } from './editParams.ts';

export interface Modifiers {
  shiftKey?: boolean;
}

type Steps = readonly [plain: number, withShift: number];

const STEPS: Partial<Record<NonNullable<FocusKey>, Steps>> = {
  exposure: [EXPOSURE_NUDGE_STEP, 1],
  rotation: [0.1, 10],
  transformH: [0.1, 10],
  transformV: [0.1, 10],
  dehaze: [DEHAZE_STEP, 1],
  temperature: [2, 20],
  tint: [2, 20],
  brushRadius: [2, 8],
};

/** How far one key press or one notch moves a control. */
export function wheelDelta(key: NonNullable<FocusKey>, { shiftKey }: Modifiers): number {
  // Keys without an entry share the standard step, and 10 with Shift; `temperature` has its own, 2
  // and 20.
  const [plain, withShift] = STEPS[key] ?? [STANDARD_NUDGE_STEP, 10];
  return shiftKey ? withShift : plain;
}
