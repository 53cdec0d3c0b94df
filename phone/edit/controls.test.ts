/*
 * Checks how a finger's path becomes a slider's value, how values are shown, and how a tone is
 * recognised from stored curves.
 */
import { expect, it } from 'vitest';
import { scaleMasterToneCurvePreset, TONE_COLOR_PRESETS } from '../../common/edit/toneCurvePresets.ts';
import { createFineDrag, formatSliderValue } from './sliderTable.ts';
import { toneOf } from './toneRecord.ts';

it.each([
  ['level and slowly', 0, 1000, 50],
  ['30 px off the line', 30, 1000, 22.5],
  ['100 px off the line', -100, 1000, 4],
  ['fast', 0, 20, 75],
])('moves a slider with a finger that goes %s', (_how, y, time, value) => {
  expect(createFineDrag('contrast', 0, 200, { x: 0, y: 0, time: 0 })({ x: 50, y, time })).toBeCloseTo(value);
});

it('shows values without needless zeros and signs', () => {
  const shown = [
    formatSliderValue('dehaze', 5),
    formatSliderValue('exposure', 0.5),
    formatSliderValue('tint', -0.2),
  ];
  // The tint of -0.2 is shown as zero, and must not keep its minus sign.
  expect(shown).toEqual(['5', '0.50', '0']);
});

// The amount is read back from the curve and can differ slightly: 40 returns as 42. An automatic
// amount of 170 comes back as 150.
it.each([
  [null, { preset: 'linear', amount: 100, color: 'neutral', isAutoOn: false, autoAmount: 100 }],
  [{ toneCurvePoints: scaleMasterToneCurvePreset('soft-s', 40) }, { preset: 'soft-s', amount: 42 }],
  [{ toneCurvePoints: scaleMasterToneCurvePreset('linear', 60) }, { preset: 'linear', amount: 100 }],
  [{ toneCurveChannels: { master: [-2, 0, 9, 255, 200] } }, { preset: null, amount: 100 }],
  [{ toneCurveChannels: TONE_COLOR_PRESETS.warm.curves }, { preset: 'linear', color: 'warm' }],
  [{ autoTone: { enabled: true, amount: 170 } }, { isAutoOn: true, autoAmount: 150 }],
])('recognises the tone of %j', (cropState, tone) => {
  expect(toneOf(cropState)).toMatchObject(tone);
});
