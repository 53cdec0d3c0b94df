/**
 * The healing brush: paints masks, and repairs what they cover, live and before a picture is rendered. Stored edits
 * contain the masks as PNGs, so every mask that was ever written must stay readable. `helpers/vision` fills in the
 * pixels; this folder decides which parts of the picture it gets.
 */

export { decodeMask, encodeMask, knownMask, type MaskedPicture, type PlacedMask } from './masks/maskCodec.ts';
export { type BrushSegment, paintSegment } from './masks/paintSegment.ts';
export { applyBrushRepairToSource } from './repair/applyBrushRepairToSource.ts';
export { basePixelsOf } from './repair/basePixels.ts';
export { startLiveRepair } from './repair/liveRepair.ts';
export { EMPTY_MASK, type RegionMask } from './repair/regionMask.ts';
