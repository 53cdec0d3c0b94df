import type { Size } from '../../../common/base/size.ts';
import {
  expandClampBbox,
  intersectionOf,
  mergeBrushRepairPixelRects,
  type PixelRect,
  squaresUnder,
  unionOf,
} from '../../../common/edit/pixelRect.ts';

/** The surroundings that the inpainting gets to see. */
const CROP_PADDING = 32;
/** A larger crop would hold up the main process on its way through. */
const MAX_CROP_PIXELS = 1_000_000;
/** A multiple of the side of a mask's tiles, so that no box of paint lies in two sections. */
const SECTION_SIDE = 640;
/** Enough to see the other side of a wide stroke that runs along a section's edge. */
const SECTION_PADDING = 160;

export interface Crop {
  /** The part of the picture that is sent to be inpainted. */
  target: PixelRect;
  /** The part that is taken from the reply. */
  kept: PixelRect;
}

/**
 * A crop for each group of paint that is too far from the others to affect them. A group that spans much of the
 * picture, such as a stroke along a power line, is followed section by section.
 */
export function planCrops(painted: readonly PixelRect[], { width, height }: Size): Crop[] {
  const padded = (box: PixelRect, padding: number) => expandClampBbox(box, padding, width, height);

  const sectionsOf = (group: PixelRect): Crop[] =>
    [...squaresUnder(group, SECTION_SIDE)].flatMap((section) => {
      const inside = painted.filter((box) => intersectionOf(box, section) && intersectionOf(box, group));
      if (inside.length === 0) return [];
      const kept = inside.reduce(unionOf);
      return { target: intersectionOf(padded(kept, SECTION_PADDING), group) ?? kept, kept };
    });

  return mergeBrushRepairPixelRects(painted.map((box) => padded(box, CROP_PADDING))).flatMap((group) =>
    group.w * group.h <= MAX_CROP_PIXELS ? { target: group, kept: group } : sectionsOf(group),
  );
}
