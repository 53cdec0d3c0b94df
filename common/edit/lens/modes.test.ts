import { expect, it } from 'vitest';
import { DEFAULT_LENS_CHOICES, readLensChoices } from './modes.ts';

it.each([
  [null, null, {}],
  [{ lensfunEnabled: true }, null, { librawDistortionMode: 'lensfun' }],
  [{ lensfunEnabled: true, librawDistortionMode: 'embedded' }, null, { librawDistortionMode: 'embedded' }],
  [{ librawDistortionMode: 'auto', lensfunCandidateKeyOverride: '  ' }, null, {}],
  [{}, { sdkLensProfileMode: 'vignette' }, { sdkLensProfileMode: 'vignette' }],
  [{ sdkLensProfileMode: null }, { sdkLensProfileMode: 'profile' }, {}],
  [{ sdkLensProfileMode: 'best' }, { sdkLensProfileMode: 'profile' }, {}],
])('reads the choices of %j beside the sliders %j', (cropState, sliders, chosen) => {
  expect(readLensChoices(cropState, sliders)).toEqual({ ...DEFAULT_LENS_CHOICES, ...chosen });
});
