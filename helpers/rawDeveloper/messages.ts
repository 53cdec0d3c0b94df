// The command line, which a native raw developer shares:
//
//   INPUT OUTPUT.kvr16 --demosaic ahd --xtrans-passes 3 --fbdd 0 --highlight 0
//
// Ours also takes "--long-edge N". The last line of the output is a `DeveloperReport` or a `DeveloperFailure` as JSON.
import type { RawDeveloperReport, RawRefusal } from '../../common/decoding/rawDecoding.ts';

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
