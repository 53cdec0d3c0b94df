/** The curve presets and auto tone, as the page recognises them in a stored edit. */
import { findKey, isEqual, range } from 'es-toolkit';
import { asObject } from '../../common/base/json.ts';
import { AUTO_TONE_AMOUNT } from '../../common/edit/autoToneLayer.ts';
import type { CropState } from '../../common/edit/cropState.ts';
import {
  curvePoints,
  DEFAULT_TONE_CURVE_POINTS,
  parsePersistedToneCurves,
  TONE_CURVE_RGB_CHANNELS,
  type ToneCurvePoints,
} from '../../common/edit/toneCurve.ts';
import {
  MASTER_TONE_CURVE_PRESET_IDS,
  type MasterToneCurvePreset,
  scaleMasterToneCurvePreset,
  TONE_COLOR_PRESETS,
  type ToneColorPreset,
} from '../../common/edit/toneCurvePresets.ts';

/** Null stands for a curve that was drawn by hand. Amounts are in percent. */
export interface Tone {
  preset: MasterToneCurvePreset | null;
  amount: number;
  color: ToneColorPreset | null;
  isAutoOn: boolean;
  autoAmount: number;
}

const looksEqual = (a: ToneCurvePoints, b: ToneCurvePoints) => isEqual(a.map(Math.round), b.map(Math.round));

/** The preset and the amount that give a stored curve. Of several such amounts, the largest. */
function inferMasterToneState(curve: ToneCurvePoints): Pick<Tone, 'preset' | 'amount'> {
  // In whole numbers, a straight line is the same as the first preset at a few percent, so it is looked for first.
  if (isEqual(curvePoints(curve), curvePoints(DEFAULT_TONE_CURVE_POINTS)))
    return { preset: 'linear', amount: 100 };
  for (const preset of MASTER_TONE_CURVE_PRESET_IDS.filter((id) => id !== 'linear')) {
    const amount = range(100, 0, -1).find((each) =>
      looksEqual(curve, scaleMasterToneCurvePreset(preset, each)),
    );
    if (amount) return { preset, amount };
  }
  return { preset: null, amount: 100 };
}

export function toneOf(cropState: CropState | null): Tone {
  const stored = parsePersistedToneCurves(cropState);
  const color = findKey(TONE_COLOR_PRESETS, ({ curves }) =>
    TONE_CURVE_RGB_CHANNELS.every((channel) => looksEqual(curves[channel], stored[channel])),
  );
  const autoTone = asObject(cropState?.autoTone);
  return {
    ...inferMasterToneState(stored.master),
    color: color ?? null,
    isAutoOn: autoTone?.enabled === true,
    autoAmount: Math.round(AUTO_TONE_AMOUNT.parse(autoTone?.amount) ?? AUTO_TONE_AMOUNT.default),
  };
}

export const DEFAULT_TONE = toneOf(null);
