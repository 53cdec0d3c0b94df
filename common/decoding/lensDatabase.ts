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

interface LensCorrections {
  distortion: boolean;
  tca: boolean;
  vignetting: boolean;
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

/** Where each point of a corrected image comes from, on a square grid of nodes, rows top first. */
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
