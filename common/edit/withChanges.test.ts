/*
 * Checks that merging a hand-drawn curve and a slider with an auto tone loses neither, whichever
 * of the two edits was stored first.
 */
import { expect, it } from 'vitest';
import { editOfRecords, withAutoToneCurve } from './edit.ts';
import { withChanges } from './withChanges.ts';

const DRAWN = [50, 80, 120, 180, 220];
/**
 * The base differs from `DRAWN`, so finding `DRAWN` there later proves that the merge put it in.
 */
const curve = { base: [43, 85, 128, 170, 213], target: [60, 100, 140, 180, 220], enabled: false };
const autoTone = { curve, contribution: { exposure: 1 }, manualBase: {} };

const editOf = (params: object, cropState: object) =>
  withAutoToneCurve(editOfRecords({ ...params }, { ...cropState }));
const from = editOf({}, {});
const toned = editOf({ exposure: 1 }, { autoTone });
const drawn = editOf({ shadows: 7 }, { toneCurveEnabled: true, toneCurvePoints: DRAWN });

it.each([
  ['stored', drawn, toned],
  ['laid over it', toned, drawn],
])('keeps a curve and a slider beneath an auto tone that is %s', (_case, to, stored) => {
  const merged = withChanges(stored, { from, to });
  // The drawn curve goes beneath the layer as its base, so the resulting master stays that of auto
  // tone.
  expect(merged.toneCurveChannels.master).toEqual(toned.toneCurveChannels.master);
  expect(merged).toMatchObject({
    params: { exposure: 1, shadows: 7 },
    autoTone: { enabled: true, manualBase: { shadows: 7 }, curve: { base: DRAWN, enabled: true } },
  });
});
