import type { ExifSourceMetadata } from '../export/exportFile.ts';

/** In seconds from the start of the clip. */
export interface VideoExtractRange {
  startSec: number;
  endSec: number;
}

export interface ClipTiming {
  fps: number;
  durationSec: number;
}

/** Which frames of a clip are wanted. */
export interface FrameSampling extends ClipTiming {
  /** None for the whole clip. */
  ranges: VideoExtractRange[];
  intervalSec: number;
}

export interface FramePosition {
  /** 0 is the clip's first. */
  frameNumber: number;
  timeSec: number;
}

interface ExtractRequest extends FrameSampling {
  clipPath: string;
  mode: 'auto' | 'manual';
  lutPath?: string;
}

export interface ColorAdjustments {
  brightness: number;
  contrast: number;
  saturation: number;
}

export const DEFAULT_COLOR: ColorAdjustments = { brightness: 0, contrast: 1, saturation: 1 };

export interface FrameExtractRequest extends ExtractRequest {
  outputDir: string;
  /**
   * A single frame that is taken instead of the ranges, at any time at which it is shown. Its number goes only
   * into its name and its Exif data, since phones don't record frames at even intervals.
   */
  frame?: FramePosition;
  colorAdjustments?: ColorAdjustments & { shadows: number; highlights: number };
  videoMeta?: ExifSourceMetadata;
}

export interface ShownFrame {
  ok: true;
  /** A JPEG of the clip's own levels, without the colour profile that would explain them. */
  data: Uint8Array;
  /** As ffprobe names them. */
  primaries?: string;
  transfer?: string;
}

export interface FfmpegFrameRecord extends FramePosition {
  imagePath: string;
}

export interface FrameExtractResult {
  success: boolean;
  error?: string;
  outputFiles?: string[];
  frames?: FfmpegFrameRecord[];
  /** Frames that were planned. */
  totalFrames?: number;
  exifInjected?: number;
}

export interface DaVinciExtractRequest extends ExtractRequest {
  /** Whether to keep the grading of the open project. */
  useCurrentProject: boolean;
}

export interface ExtractedFrameRecord {
  imagePath: string;
  sourceFrame: number;
  sourceTimeSec: number;
  sourceFps: number;
  timelineFrame: number;
  timelineTimecode?: string;
}

/** The answer of a script that DaVinci Resolve has run. */
export type DaVinciScriptResult<Answer extends object> =
  ({ success: true } & Answer) | { success: false; error: string };

export interface ClipForDaVinci {
  filePath: string;
  lutPath?: string;
}

export interface DaVinciPlace {
  projectName: string;
  timelineName: string;
}

export interface DaVinciTimeline extends DaVinciPlace {
  fps: number;
  dropFrame: boolean;
  startTimecode: string;
  durationFrames: number;
}

export interface DaVinciFrames {
  outputFiles: string[];
  frames: ExtractedFrameRecord[];
  /** Where the pictures lie until they are cleaned up. */
  temporaryDir: string;
}

export interface DaVinciCurrentFrame extends DaVinciFrames {
  /** The timecode of the playhead. */
  timecode: string;
  frame: ExtractedFrameRecord;
}
