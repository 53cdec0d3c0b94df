// Turns what the user has chosen in a panel into requests to the main process.
import { isEqual, sumBy } from 'es-toolkit';
import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import { buildVideoExtractMetadata } from '../../common/video/clipMetadata.ts';
import {
  type ColorAdjustments,
  type DaVinciExtractRequest,
  DEFAULT_COLOR,
  type FrameExtractRequest,
  type FramePosition,
  type VideoExtractRange,
} from '../../common/video/frameExtraction.ts';

export type ExtractMode = 'current' | 'range';

interface FrameExtractChoices extends Omit<FrameExtractRequest, 'mode' | 'colorAdjustments' | 'videoMeta'> {
  extractMode: ExtractMode;
  /** The one under the playhead. */
  frame: FramePosition;
  color: ColorAdjustments;
  fileMeta?: FileMetadata;
}

export const isNeutral = (color: ColorAdjustments) => isEqual(color, DEFAULT_COLOR);

/** Without the snapshots that a panel keeps with its ranges. */
const copyVideoExtractRanges = (ranges: readonly VideoExtractRange[]) =>
  ranges.map(({ startSec, endSec }) => ({ startSec, endSec }));

export function buildFrameExtractRequest(choices: FrameExtractChoices): FrameExtractRequest {
  const { extractMode, frame, ranges, color, fileMeta, ...asChosen } = choices;
  return {
    ...asChosen,
    mode: 'manual',
    ...(extractMode === 'current' ? { ranges: [], frame } : { ranges: copyVideoExtractRanges(ranges) }),
    colorAdjustments: isNeutral(color) ? undefined : { ...color, shadows: 0, highlights: 0 },
    videoMeta: buildVideoExtractMetadata(fileMeta),
  };
}

export const buildDaVinciExtractRequest = (choices: DaVinciExtractRequest): DaVinciExtractRequest => ({
  ...choices,
  ranges: choices.mode === 'auto' ? [] : copyVideoExtractRanges(choices.ranges),
});

/** Roughly: it knows nothing of overlaps, or of the clip's end. */
export const estimateFrameCount = (ranges: readonly VideoExtractRange[], intervalSec: number) =>
  sumBy(ranges, ({ startSec, endSec }) => Math.max(1, Math.ceil((endSec - startSec) / intervalSec)));

/** "A001C003_frame_0000001234" */
export function buildDaVinciFrameBaseName(fileName: string, sourceFrame: number): string {
  const stem = fileName.replace(/\.[^.]+$/, '') || 'frame';
  return `${stem}_frame_${String(Math.max(0, Math.round(sourceFrame))).padStart(10, '0')}`;
}
