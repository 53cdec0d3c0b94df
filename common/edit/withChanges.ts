import { isEqual, omit, pickBy } from 'es-toolkit';
import type { UnknownRecord } from '../base/json.ts';
import { brushRepairStatesEqual } from './brushRepairState.ts';
import type { Edit } from './edit.ts';
import { CROP_AZ_KEYS } from './editParams.ts';

/** Each of these makes sense only as a whole. All other settings and sliders stand for themselves. */
const WHOLES: readonly (readonly string[])[] = [
  [
    ...['cropRect', 'cropPreset', 'cropOrientation', 'cropCustomEnabled', 'cropCustomW', 'cropCustomH'],
    ...['autoCropEnabled', 'baseRotationDelta90', ...CROP_AZ_KEYS],
  ],
  ['toneCurveEnabled', 'toneCurveChannels', 'autoTone'],
  ['engine', 'enginePinned'],
];

const withSlidersBeside = (edit: Edit): UnknownRecord => ({ ...omit(edit, ['params']), ...edit.params });

/** Lays what was changed between two states of an edit over a third. */
export function withChanges(edit: Edit, { from, to }: { from: Edit; to: Edit }): Edit {
  const [before, after] = [withSlidersBeside(from), withSlidersBeside(to)];
  const changed = Object.keys(after).filter((key) =>
    key === 'brushRepair'
      ? !brushRepairStatesEqual(from.brushRepair, to.brushRepair)
      : !isEqual(before[key], after[key]),
  );
  const taken = [...changed, ...WHOLES.filter((whole) => whole.some((key) => changed.includes(key))).flat()];
  const isTaken = (_value: unknown, key: string) => taken.includes(key);
  return { ...edit, ...pickBy(to, isTaken), params: { ...edit.params, ...pickBy(to.params, isTaken) } };
}
