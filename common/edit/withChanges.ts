import { isEqual, omit, pick, pickBy } from 'es-toolkit';
import type { UnknownRecord } from '../base/json.ts';
import { AUTO_TONE_KEYS, withManualValues } from './autoToneLayer.ts';
import { brushRepairStatesEqual } from './brushRepairState.ts';
import { type Edit, withAutoToneCurve } from './edit.ts';
import { CROP_AZ_KEYS } from './editParams.ts';

/**
 * Settings that are right only together: a change of one takes over its whole group. All others are taken over singly.
 */
const WHOLES: readonly (readonly string[])[] = [
  [
    ...['cropRect', 'cropPreset', 'cropOrientation', 'cropCustomEnabled', 'cropCustomW', 'cropCustomH'],
    ...['autoCropEnabled', 'baseRotationDelta90', ...CROP_AZ_KEYS],
  ],
  ['toneCurveEnabled', 'toneCurveChannels'],
  ['engine', 'enginePinned'],
];

const withSlidersBeside = (edit: Edit): UnknownRecord => ({ ...omit(edit, ['params']), ...edit.params });

/** The edit with the curve that was drawn by hand, in place of the one that auto tone has made of it. */
function withDrawnCurve(edit: Edit): Edit {
  const curve = edit.autoTone?.curve;
  if (!curve) return edit;
  const toneCurveChannels = { ...edit.toneCurveChannels, master: curve.base };
  return { ...edit, toneCurveEnabled: curve.enabled, toneCurveChannels };
}

/**
 * Makes the changes that lead from one state of an edit to another in a third edit, which another editor has stored
 * meanwhile. `windows/editor/session/othersEdits.ts` explains when that happens.
 */
export function withChanges(edit: Edit, { from, to }: { from: Edit; to: Edit }): Edit {
  const own = withDrawnCurve(to);
  const [before, after] = [withSlidersBeside(withDrawnCurve(from)), withSlidersBeside(own)];
  const changed = Object.keys(after).filter((key) =>
    key === 'brushRepair'
      ? !brushRepairStatesEqual(from.brushRepair, to.brushRepair)
      : !isEqual(before[key], after[key]),
  );
  const taken = [...changed, ...WHOLES.filter((whole) => whole.some((key) => changed.includes(key))).flat()];
  const isTaken = (_value: unknown, key: string) => taken.includes(key);
  const params = { ...edit.params, ...pickBy(own.params, isTaken) };
  const merged = { ...withDrawnCurve(edit), ...pickBy(own, isTaken), params };
  return withAutoToneOver(merged, taken.includes('autoTone') ? to : edit);
}

/**
 * Applies auto tone's layer to the merged edit. `toned` is the edit from which the layer comes. The layer gives up the
 * sliders that the merged edit has taken from the other side, and builds on its curve.
 */
function withAutoToneOver(merged: Edit, toned: Edit): Edit {
  const { autoTone: layer, params, toneCurveChannels, toneCurveEnabled } = merged;
  if (!layer) return merged;
  const moved = AUTO_TONE_KEYS.filter((key) => params[key] !== toned.params[key]);
  const curve = layer.curve && { ...layer.curve, base: toneCurveChannels.master, enabled: toneCurveEnabled };
  const autoTone = withManualValues({ ...layer, curve }, pick(params, moved));
  return withAutoToneCurve({ ...merged, autoTone });
}
