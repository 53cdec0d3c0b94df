/** The healing brush: paints masks, and repairs what they cover, live and before a picture is rendered. */

export { decodeMask, encodeMask, knownMask } from './masks/maskCodec.ts';
export { type BrushSegment, paintSegment } from './masks/paintSegment.ts';
export { applyBrushRepairToSource } from './repair/applyBrushRepairToSource.ts';
export { basePixelsOf } from './repair/basePixels.ts';
export { startLiveRepair } from './repair/liveRepair.ts';
export { EMPTY_MASK, type RegionMask } from './repair/regionMask.ts';
