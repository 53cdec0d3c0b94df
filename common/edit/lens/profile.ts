/** The lens map: what it holds, how it is laid out, and how it is read. The shader reads it in the same way. */
import { clamp } from 'es-toolkit';

export interface LensCorrections {
  distortion: boolean;
  /** Lateral chromatic aberration: colour fringes. */
  tca: boolean;
  vignetting: boolean;
}

export const NO_LENS_CORRECTIONS: LensCorrections = { distortion: false, tca: false, vignetting: false };

/**
 * Where each point of a corrected image comes from, on a square grid of nodes, rows top first. Positions are fractions
 * of the source, and may lie outside it. A profile is never changed once it is made, so it can be shared and compared
 * by identity.
 */
export interface LensCorrectionProfile {
  candidateKey: string;
  candidateLabel: string;
  /** Size of the image that the map was made for; a profile without one fits any. */
  width?: number;
  height?: number;
  gridSize: number;
  /** Per node: red u and v, green u and v. */
  mapA: number[];
  /** Per node: blue u and v, vignette gain, flag. */
  mapB: number[];
  availableCorrections: LensCorrections;
}

type Texel = [number, number, number, number];

/** The eight numbers of a profile at one position. */
export interface LensCorrectionSample {
  mapA: Texel;
  mapB: Texel;
}

/** Nodes on each side. */
export const DEFAULT_GRID_SIZE = 65;
const MAX_CORRECTION_GAIN = 8;
/** The flag of every node that we make. */
export const CORRECTED_FLAG = 7;
/** Where the flag is lower, the position stays uncorrected. */
const MIN_CORRECTED_FLAG = 2;

export function createIdentityLensCorrectionSample(u: number, v: number, gain = 1): LensCorrectionSample {
  return { mapA: [u, v, u, v], mapB: [u, v, gain, CORRECTED_FLAG] };
}

/** The single texel of map A while nothing is corrected. */
export const createLensfunIdentityMapData = () =>
  new Float32Array(createIdentityLensCorrectionSample(0.5, 0.5).mapA);

/** The single texel of map B while nothing is corrected. */
export const createLensfunIdentityMapGainData = () =>
  new Float32Array(createIdentityLensCorrectionSample(0.5, 0.5).mapB);

/** Fills both maps with what `nodeAt` says of each node's position in the corrected image. */
export function buildLensMaps(
  gridSize: number,
  nodeAt: (u: number, v: number) => LensCorrectionSample,
): Pick<LensCorrectionProfile, 'gridSize' | 'mapA' | 'mapB'> {
  const last = Math.max(gridSize - 1, 1);
  const mapA: number[] = [];
  const mapB: number[] = [];
  for (let row = 0; row < gridSize; row++) {
    for (let column = 0; column < gridSize; column++) {
      const node = nodeAt(column / last, row / last);
      mapA.push(...node.mapA);
      mapB.push(...node.mapB);
    }
  }
  return { gridSize, mapA, mapB };
}

export const clampGain = (gain: number) => (Number.isFinite(gain) ? clamp(gain, 0, MAX_CORRECTION_GAIN) : 1);

/** One of a map's four numbers, interpolated between the nodes around a position. */
export function sampleLensCorrectionMapValue(
  map: readonly number[],
  gridSize: number,
  u: number,
  v: number,
  component: number,
): number {
  if (gridSize <= 1) return map[component] ?? 0;
  const last = gridSize - 1;
  const x = Number.isFinite(u) ? clamp(u, 0, 1) * last : 0;
  const y = Number.isFinite(v) ? clamp(v, 0, 1) * last : 0;
  const left = Math.floor(x);
  const top = Math.floor(y);
  const right = Math.min(left + 1, last);
  const bottom = Math.min(top + 1, last);
  const at = (column: number, row: number) => map[(row * gridSize + column) * 4 + component];

  const topLeft = at(left, top) ?? 0;
  const topRight = at(right, top) ?? topLeft;
  const bottomLeft = at(left, bottom) ?? topLeft;
  const bottomRight = at(right, bottom) ?? topRight;
  const across = x - left;
  const down = y - top;
  return (
    (topLeft * (1 - across) + topRight * across) * (1 - down) +
    (bottomLeft * (1 - across) + bottomRight * across) * down
  );
}

export function sampleLensCorrectionProfile(
  profile: LensCorrectionProfile | null,
  u: number,
  v: number,
): LensCorrectionSample {
  if (!profile) return createIdentityLensCorrectionSample(u, v);
  const texelOf = (map: readonly number[]): Texel => {
    const value = (component: number) => sampleLensCorrectionMapValue(map, profile.gridSize, u, v, component);
    return [value(0), value(1), value(2), value(3)];
  };
  return { mapA: texelOf(profile.mapA), mapB: texelOf(profile.mapB) };
}

/** The point of the source that a point of the corrected image shows, going by its green channel. */
export function sampleBrushLensfunGreenUv(
  profile: LensCorrectionProfile | null,
  u: number,
  v: number,
): { u: number; v: number } {
  const { mapA, mapB } = sampleLensCorrectionProfile(profile, u, v);
  return mapB[3] >= MIN_CORRECTED_FLAG ? { u: mapA[2], v: mapA[3] } : { u, v };
}

/** Whether they move pixels. */
export function lensfunCorrectionsIncludeGeometry(corrections: LensCorrections | null | undefined): boolean {
  return Boolean(corrections?.distortion || corrections?.tca);
}

/** A profile that fails this is dropped: the source is then drawn with neither correction nor trim. */
export function lensCorrectionProfileMatchesSourceSize(
  profile: LensCorrectionProfile | null | undefined,
  width: number,
  height: number,
): boolean {
  if (!profile) return false;
  return !profile.width || !profile.height || (profile.width === width && profile.height === height);
}
