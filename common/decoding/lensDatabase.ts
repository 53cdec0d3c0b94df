import type { LensCorrectionProfile, LensCorrections } from '../edit/lens/profile.ts';

export interface LensfunDbStatus {
  source: 'user' | 'bundled' | 'missing';
  path: string | null;
  /** Whether the user has imported a database of their own. */
  hasOverride: boolean;
  updatedAtIso: string | null;
  updatedAtLabel: string | null;
}

/** What is known of a shot to find its lens by, with the size of the decoded image. */
export interface LensfunProbeRequest {
  cameraMake: string | null;
  cameraModel: string | null;
  lensModel: string | null;
  focalLength: string | null;
  aperture: string | null;
  width: number;
  height: number;
}

export interface LensfunResolveRequest extends LensfunProbeRequest {
  candidateKey: string | null;
  /** Nodes on each side of the correction map. */
  gridSize?: number;
}

export interface LensCandidate {
  key: string;
  label: string;
  maker: string;
  model: string;
  minFocal: number;
  maxFocal: number;
  minAperture: number;
  maxAperture: number;
  cropFactor: number;
  score: number;
}

export interface LensfunProbeResult {
  ok: boolean;
  /** The selected lens first. */
  candidates: LensCandidate[];
  autoSelectedCandidateKey: string | null;
  autoSelectedCandidateLabel: string | null;
  availableCorrections: LensCorrections;
  searchMode: string;
  error?: string;
}

export interface LensfunResolveResult {
  ok: boolean;
  candidateKey: string | null;
  candidateLabel: string | null;
  availableCorrections: LensCorrections;
  searchMode: string;
  profile: LensCorrectionProfile | null;
  error?: string;
}
