import type { RawDeveloperReport, RawRefusal } from '../../common/decoding/rawDecoding.ts';

export interface DevelopOrder {
  source: string;
  /** The KVR16 file that the picture is written to. */
  target: string;
  demosaic: string;
  xtransPasses: number;
  /** LibRaw's numbers. */
  fbdd: number;
  highlight: number;
  /** The picture may have half the size as long as its long edge stays at least this long. */
  longEdge?: number;
  /** By default as many as suit the picture and the machine. */
  strips?: number;
}

export interface DeveloperReport extends RawDeveloperReport {
  /** The camera's name, when its colours had to be left as the sensor saw them. */
  cameraWithoutMatrix: string | null;
  /** Whether parts of the sensor data are missing: good enough to look at, but not to edit or to export. */
  hasGaps: boolean;
}

export interface DeveloperFailure {
  /** Missing when the file is not to blame, and another try may succeed. */
  error?: RawRefusal;
  /** For the log. */
  reason: string;
}

export type DeveloperAnswer = (DeveloperReport | DeveloperFailure) & {
  /** What the process holds after its work. */
  memoryBytes: number;
};
