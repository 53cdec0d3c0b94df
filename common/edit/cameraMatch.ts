/** How a decode has to be changed to look like the camera's own picture of the same shot. */
export interface RawCameraMatch {
  version: 3;
  ev: number;
  red: number;
  green: number;
  blue: number;
  shadowEv: number;
  highlightEv: number;
  contrast: number;
  saturation: number;
}

const RANGES = {
  ev: [-1.25, 1],
  red: [0.65, 1.55],
  green: [0.65, 1.55],
  blue: [0.65, 1.55],
  shadowEv: [-0.75, 0.75],
  highlightEv: [-0.9, 0.45],
  contrast: [-0.25, 0.35],
  saturation: [0.75, 1.35],
} as const;

/** Null for anything that lacks one of the six measured values; contrast and saturation came later. */
export function normalizeRawCameraMatch(value: unknown): RawCameraMatch | null {
  if (typeof value !== 'object' || value === null) return null;
  const given: Partial<Record<keyof typeof RANGES, unknown>> = value;
  const within = (name: keyof typeof RANGES, otherwise = Number.NaN) => {
    const number = Number.isFinite(given[name]) ? Number(given[name]) : otherwise;
    const [least, most] = RANGES[name];
    return Math.min(most, Math.max(least, number));
  };
  const match: RawCameraMatch = {
    version: 3,
    ev: within('ev'),
    red: within('red'),
    green: within('green'),
    blue: within('blue'),
    shadowEv: within('shadowEv'),
    highlightEv: within('highlightEv'),
    contrast: within('contrast', 0),
    saturation: within('saturation', 1),
  };
  return Object.values(match).every(Number.isFinite) ? match : null;
}
