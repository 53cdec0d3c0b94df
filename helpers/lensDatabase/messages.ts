import type { LensCandidate } from '../../common/decoding/lensDatabase.ts';
import type { LensCorrectionProfile, LensCorrections } from '../../common/edit/lens/profile.ts';

export interface Shot {
  cameraMake: string | null;
  cameraModel: string | null;
  lensModel: string | null;
  /** In millimetres. */
  focalLength: number;
  aperture: number;
  /** To the subject, in metres. */
  distance: number;
  /** Of the decoded image. */
  width: number;
  height: number;
}

export interface LensQuestion {
  /** The helper keeps what it has read until one of these changes. */
  database: { folder: string; revision: number };
  shot: Shot;
  /** The lens to select. One that doesn't fit the shot counts as none. */
  candidateKey?: string | null;
  /** Asks for the map of the selected lens, with so many nodes on each side. */
  gridSize?: number;
}

export interface FoundLenses {
  ok: true;
  /** What the lenses were found by. */
  searchMode: 'fixed-lens' | 'lens-model' | 'camera';
  /** Null unless the lens was asked for or is beyond doubt. */
  selected: LensCandidate | null;
  /** The selected one first. */
  candidates: LensCandidate[];
  /** Those of the selected lens. */
  availableCorrections: LensCorrections;
  map: Pick<LensCorrectionProfile, 'gridSize' | 'mapA' | 'mapB'> | null;
}

export type LensAnswer = FoundLenses | { ok: false; error: string };
