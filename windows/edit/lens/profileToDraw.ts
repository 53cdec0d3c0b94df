/*
 * Turns the modes wanted for distortion and vignetting into the one lens map that is drawn. The
 * wanted modes first pass through `effectiveModesOf`, which needs the database's answer, and its
 * result goes to `profileToDraw`. Embedded data, where the modes use it, makes the map by itself;
 * otherwise the map is merged from the wanted parts of the database's profile.
 */
import { createMemoizer } from '../../../common/base/memoize.ts';
import {
  getGeometryOnlyLensCorrectionProfile,
  getVignetteOnlyLensCorrectionProfile,
  mergeLensCorrectionProfiles,
} from '../../../common/edit/lens/combine.ts';
import { buildEmbeddedLensCorrectionProfile } from '../../../common/edit/lens/embedded/embeddedProfile.ts';
import { pickEmbeddedLensCorrectionMetadata } from '../../../common/edit/lens/embedded/status.ts';
import {
  DEFAULT_GRID_SIZE,
  type LensCorrectionProfile,
  lensfunCorrectionsIncludeGeometry,
} from '../../../common/edit/lens/profile.ts';
import { type LensChannel, type LensModes, type LensSubject, modesBy, usesSource } from './lensPlan.ts';

type Profile = LensCorrectionProfile | null;

/** The same inputs give the same object, so nothing is computed, uploaded or trimmed again while a slider moves. */
const memoized = createMemoizer<Profile>();

/**
 * Without a profile nothing is offered, so a channel set to 'lensfun' is off until the database
 * has answered.
 */
export function offersCorrection(profile: Profile, channel: LensChannel): boolean {
  if (!profile) return false;
  const { availableCorrections } = profile;
  return channel === 'vignette'
    ? availableCorrections.vignetting
    : lensfunCorrectionsIncludeGeometry(availableCorrections);
}

/** The wanted modes, less what the database's profile doesn't offer. */
export function effectiveModesOf(wanted: LensModes, lensfunProfile: Profile): LensModes {
  // If both channels want 'lensfun' and the profile has vignetting only, distortion becomes 'off'
  // and vignette stays 'lensfun'.
  return modesBy((channel) =>
    wanted[channel] === 'lensfun' && !offersCorrection(lensfunProfile, channel) ? 'off' : wanted[channel],
  );
}

/** `modes` are the effective ones. */
export function profileToDraw(
  { metadata, source }: LensSubject,
  modes: LensModes,
  lensfunProfile: Profile,
): Profile {
  if (!source) return null;
  const { distortion, vignette } = modes;
  if (usesSource(modes, 'embedded')) {
    const data = pickEmbeddedLensCorrectionMetadata(metadata);
    const options = {
      distortionEnabled: distortion === 'embedded',
      vignetteEnabled: vignette === 'embedded',
    };
    // The data is keyed as text, so a record that is read again with equal content counts as the
    // same input.
    return memoized([JSON.stringify(data), source.width, source.height, distortion, vignette], () =>
      buildEmbeddedLensCorrectionProfile(data, source.width, source.height, DEFAULT_GRID_SIZE, options),
    );
  }
  // This key starts with an object or null, the one above with text, so the two kinds can share a
  // memoizer.
  return memoized([lensfunProfile, distortion, vignette], () =>
    mergeLensCorrectionProfiles(
      distortion === 'lensfun' ? getGeometryOnlyLensCorrectionProfile(lensfunProfile) : null,
      vignette === 'lensfun' ? getVignetteOnlyLensCorrectionProfile(lensfunProfile) : null,
    ),
  );
}
