/** What we use of a lensfun database. Its format is described at https://lensfun.github.io/manual/latest/dbformat.html */
import type { LensName } from './lensName.ts';

export interface Database {
  cameras: Camera[];
  lenses: Lens[];
  /** For each mount, the other mounts whose lenses fit it. */
  adaptableMounts: Map<string, string[]>;
}

export interface Camera {
  maker: string;
  model: string;
  mount: string;
  cropFactor: number;
  /** Whether the entry is for a special mode of the camera, such as another format. */
  isVariant: boolean;
}

/** A lens that was measured on several sensors has an entry for each. */
export interface Lens {
  maker: string;
  model: string;
  name: LensName;
  mounts: string[];
  focalRange: Range;
  apertureRange: Range;
  calibrations: Calibration[];
}

export type Range = readonly [min: number, max: number];

/** The measurements of a lens on one size of sensor. */
export interface Calibration {
  cropFactor: number;
  /** Long side by short side. */
  aspectRatio: number;
  /** The lens's axis, from the middle of the image, in halves of the short side. */
  center: { x: number; y: number };
  focalRange: Range;
  distortion: Measurement<DistortionFormula>[];
  tca: Measurement<TcaFormula>[];
  vignetting: VignettingMeasurement[];
}

export interface Measurement<Formula> {
  formula: Formula;
  focalLength: number;
  /** In the order of the formula's list below. */
  terms: number[];
}

interface VignettingMeasurement extends Measurement<'pa'> {
  aperture: number;
  distance: number;
}

/** The terms of each formula, by their names in the files, each with the value that it has where it is left out. */
export const DISTORTION_FORMULAS = {
  ptlens: { a: 0, b: 0, c: 0 },
  poly3: { k1: 0 },
  poly5: { k1: 0, k2: 0 },
};
export const TCA_FORMULAS = {
  linear: { kr: 1, kb: 1 },
  poly3: { vr: 1, vb: 1, cr: 0, cb: 0, br: 0, bb: 0 },
};
export const VIGNETTING_FORMULAS = { pa: { k1: 0, k2: 0, k3: 0 } };

export type DistortionFormula = keyof typeof DISTORTION_FORMULAS;
export type TcaFormula = keyof typeof TCA_FORMULAS;
