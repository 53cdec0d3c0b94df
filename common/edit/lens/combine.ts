/** Takes geometry and vignetting of a profile apart, and puts those of two profiles together. */
import {
  buildLensMaps,
  CORRECTED_FLAG,
  createIdentityLensCorrectionSample,
  DEFAULT_GRID_SIZE,
  type LensCorrectionProfile,
  lensCorrectionProfileMatchesSourceSize,
  lensfunCorrectionsIncludeGeometry,
  sampleLensCorrectionMapValue,
  sampleLensCorrectionProfile,
} from './profile.ts';

type Profile = LensCorrectionProfile | null;

/** The gain's place among the four numbers of a node in map B. */
const GAIN = 2;

const gainAt = ({ mapB, gridSize }: LensCorrectionProfile, u: number, v: number) =>
  Math.max(sampleLensCorrectionMapValue(mapB, gridSize, u, v, GAIN), 0);

/** Null when the profile moves no pixels. */
export function getGeometryOnlyLensCorrectionProfile(profile: Profile): Profile {
  if (!profile || !lensfunCorrectionsIncludeGeometry(profile.availableCorrections)) return null;
  return {
    ...profile,
    candidateKey: `${profile.candidateKey}|geometry`,
    mapB: profile.mapB.map((value, index) => (index % 4 === GAIN ? 1 : value)),
    availableCorrections: { ...profile.availableCorrections, vignetting: false },
  };
}

/** Also made of a profile that corrects no vignetting. */
export function getVignetteOnlyLensCorrectionProfile(profile: Profile): Profile {
  if (!profile) return null;
  const { mapA, mapB } = buildLensMaps(profile.gridSize, createIdentityLensCorrectionSample);
  return {
    ...profile,
    candidateKey: `${profile.candidateKey}|vignette`,
    mapA,
    mapB: mapB.map((value, index) => (index % 4 === GAIN ? Math.max(profile.mapB[index] ?? 1, 0) : value)),
    availableCorrections: { ...profile.availableCorrections, distortion: false, tca: false },
  };
}

/** The positions of one profile with the gains of the other. Null when they were made for different sizes. */
export function mergeLensCorrectionProfiles(distortion: Profile, vignette: Profile): Profile {
  if (!distortion || !vignette || distortion === vignette) return distortion ?? vignette;
  const width = distortion.width || vignette.width;
  const height = distortion.height || vignette.height;
  if (width && height && !lensCorrectionProfileMatchesSourceSize(vignette, width, height)) return null;

  const gridSize = Math.max(distortion.gridSize, vignette.gridSize, DEFAULT_GRID_SIZE);
  return {
    candidateKey: `${distortion.candidateKey}|${vignette.candidateKey}`,
    candidateLabel: mergedLabel(distortion, vignette),
    ...(width && height ? { width, height } : {}),
    ...buildLensMaps(gridSize, (u, v) => {
      const { mapA, mapB } = sampleLensCorrectionProfile(distortion, u, v);
      return { mapA, mapB: [mapB[0], mapB[1], gainAt(vignette, u, v), CORRECTED_FLAG] };
    }),
    availableCorrections: {
      ...distortion.availableCorrections,
      vignetting: vignette.availableCorrections.vignetting,
    },
  };
}

function mergedLabel(distortion: LensCorrectionProfile, vignette: LensCorrectionProfile): string {
  if (!lensfunCorrectionsIncludeGeometry(distortion.availableCorrections)) return vignette.candidateLabel;
  const addition = vignette.availableCorrections.vignetting ? ' + Embedded Vignette' : '';
  return distortion.candidateLabel + addition;
}
