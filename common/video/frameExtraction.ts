import type { ExifSourceMetadata } from '../export/exportFile.ts';

/** In seconds from the start of the clip. */
export interface VideoExtractRange {
  startSec: number;
  endSec: number;
}

interface ExtractRequest {
  clipPath: string;
  mode: 'auto' | 'manual';
  /** None for the whole clip. */
  ranges: VideoExtractRange[];
  intervalSec: number;
  lutPath?: string;
  fps: number;
  durationSec: number;
}

export interface FrameExtractRequest extends ExtractRequest {
  outputDir: string;
  colorAdjustments?: {
    brightness: number;
    contrast: number;
    saturation: number;
    shadows: number;
    highlights: number;
  };
  videoMeta?: ExifSourceMetadata;
}

export interface FrameExtractResult {
  success: boolean;
  error?: string;
  outputFiles?: string[];
  frames?: { imagePath: string; frameNumber: number; timeSec: number }[];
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

export interface DaVinciTimeline {
  projectName: string;
  timelineName: string;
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
