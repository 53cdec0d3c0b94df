/** What the user has chosen about lens correction. It is part of a stored edit. */
import { isPlainObject } from 'es-toolkit';
import { defineRecord, enumField, type Infer, nullable, refine, stringField } from '../../base/record.ts';

const nikonSdkMode = enumField(['off', 'profile', 'distortion', 'vignette']);
const librawMode = enumField(['off', 'embedded', 'lensfun']);

/** What the lens database corrects under the Nikon SDK; "profile" is both. */
export type NikonSdkLensProfileMode = Infer<typeof nikonSdkMode>;

/** Where one correction comes from under LibRaw: the camera's data in the file, or the lens database. */
export type LibrawLensCorrectionMode = Infer<typeof librawMode>;
export type LensCorrectionSource = Exclude<LibrawLensCorrectionMode, 'off'>;

/** Null, the default of each, leaves the choice to the application. */
export const lensChoicesRecord = defineRecord({
  sdkLensProfileMode: nullable(nikonSdkMode),
  librawDistortionMode: nullable(librawMode),
  librawVignetteMode: nullable(librawMode),
  /** The lens of the database that the user has picked. */
  lensfunCandidateKeyOverride: refine(nullable(stringField()), (key) => key?.trim() || null),
});

export type LensChoices = Infer<typeof lensChoicesRecord>;

export const DEFAULT_LENS_CHOICES: Readonly<LensChoices> = lensChoicesRecord.default;

/** From the two parsed halves of a stored edit, with the forms that earlier versions wrote. */
export function readLensChoices(cropState: unknown, sliders?: unknown): LensChoices {
  const choices = lensChoicesRecord.normalize(cropState);
  const hasOldSwitch = isPlainObject(cropState) && cropState.lensfunEnabled === true;
  return {
    ...choices,
    sdkLensProfileMode: resolvePersistedNikonSdkLensProfileMode(cropState, sliders),
    librawDistortionMode: choices.librawDistortionMode ?? (hasOldSwitch ? 'lensfun' : null),
  };
}

/** Earlier versions stored this mode with the sliders. That copy counts only where the crop state lacks the key. */
function resolvePersistedNikonSdkLensProfileMode(
  cropState: unknown,
  sliders: unknown,
): NikonSdkLensProfileMode | null {
  const hasKey = isPlainObject(cropState) && Object.hasOwn(cropState, 'sdkLensProfileMode');
  return lensChoicesRecord.normalize(hasKey ? cropState : sliders).sdkLensProfileMode;
}

export const nikonSdkLensProfileModeIncludesDistortion = (mode: NikonSdkLensProfileMode | null) =>
  mode === 'profile' || mode === 'distortion';

export const nikonSdkLensProfileModeIncludesVignette = (mode: NikonSdkLensProfileMode | null) =>
  mode === 'profile' || mode === 'vignette';

export function getNikonSdkLensProfileModeForCorrections(
  distortion: boolean,
  vignette: boolean,
): NikonSdkLensProfileMode {
  if (distortion) return vignette ? 'profile' : 'distortion';
  return vignette ? 'vignette' : 'off';
}
