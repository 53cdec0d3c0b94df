import type { Rectangle } from '../base/rectangle.ts';

/** Pixels are 8-bit red, green, blue and alpha, rows top first. */
export interface BrushRepairInpaintRequest {
  rgba: Uint8Array;
  width: number;
  height: number;
  maskRgba: Uint8Array;
  /** What each pixel should show, aligned with `rgba`. */
  cloneSourceRgba?: Uint8Array;
  /** The part of the clone source that holds a picture, in pixels. */
  cloneSourceValidRect?: Rectangle | null;
  /** In fractions of the picture. */
  referenceRect?: Rectangle | null;
  inpaintRadius?: number;
}

export interface BrushRepairInpaintResult {
  rgba: Uint8Array;
  elapsedMs: number;
  usedReference: boolean;
}
