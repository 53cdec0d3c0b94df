/** Level and Upright. What they put into the sliders is remembered, so that exactly that can be taken out again. */
import { isEqual, mapValues, round } from 'es-toolkit';
import { clampToSlider, type EditParams } from '../editParams.ts';
import {
  type GeometryAutoMode,
  type GeometryAutoValues,
  getGeometryAutoKeys,
  rotateKeystoneForQuarterTurn,
  ZERO_GEOMETRY_AUTO_VALUES,
} from '../geometry.ts';

/** Not stored: a still opens with automatic geometry off, and keeps its angle as an ordinary value. */
export interface GeometryAuto {
  readonly mode: GeometryAutoMode;
  readonly values: GeometryAutoValues;
}

export const GEOMETRY_AUTO_OFF: GeometryAuto = { mode: 'off', values: ZERO_GEOMETRY_AUTO_VALUES };

/**
 * The sliders after a change of the mode. A slider of the next mode takes that mode's value alone. A slider that only
 * the current mode has set keeps what the user has added by hand.
 */
export function applyGeometryAutoState(
  params: EditParams,
  current: GeometryAuto,
  next: GeometryAuto,
): EditParams {
  const sliders = mapValues(next.values, (value, key) => {
    if (getGeometryAutoKeys(next.mode).includes(key)) return clampToSlider(key, value);
    if (!getGeometryAutoKeys(current.mode).includes(key)) return params[key];
    // Rounded, so that no trace of the subtraction counts as an edit.
    return clampToSlider(key, round(params[key] - current.values[key], 6));
  });
  return { ...params, ...sliders };
}

/**
 * Forgets the automatic part of each slider that has been reset to 0, so that switching the mode off doesn't subtract
 * it. When no such part is left, the mode is off.
 */
export function withoutResetSliders(auto: GeometryAuto, params: EditParams): GeometryAuto {
  const values = mapValues(auto.values, (value, key) => (params[key] === 0 ? 0 : value));
  if (isEqual(values, auto.values)) return auto;
  return Object.values(values).some(Boolean) ? { ...auto, values } : GEOMETRY_AUTO_OFF;
}

/**
 * The slider values that undo what was detected in a picture, when that is shown with so many quarter turns. The
 * detection tells how lines converge; the keystone has to work against that, along the axes of the screen.
 */
export function correctionOf(detected: GeometryAutoValues, quarterTurns: number): GeometryAutoValues {
  const { rotation, transformH, transformV } = detected;
  const upright = { rotation, transformH: 0 - transformH, transformV: 0 - transformV };
  return rotateKeystoneForQuarterTurn(upright, quarterTurns);
}
