export interface HeifQuestion {
  source: string;
  /** The TIFF file that the picture is written to. */
  target: string;
  /** Bits of a sample. */
  depth: 8 | 16;
  /** A turn that the container doesn't ask for, as an EXIF orientation. */
  orientation: number;
  /** The picture may be scaled down as long as its long edge stays at least this long. */
  longEdge?: number;
}

export type HeifAnswer =
  | {
      ok: true;
      width: number;
      height: number;
      /** The turn that the file asks for, as an EXIF orientation. The pixels are turned already. */
      appliedOrientation: number;
      /** Whether parts that are damaged or cut off were left green. */
      hasGaps: boolean;
      /** Whether the samples are HLG values. */
      isHLG: boolean;
    }
  | { ok: false; error: string };
