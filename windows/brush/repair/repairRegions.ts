import type { Rectangle } from '../../../common/base/rectangle.ts';
import type {
  BrushRepairInpaintRequest,
  BrushRepairInpaintResult,
} from '../../../common/edit/brushRepair.ts';
import { intersectionOf, type PixelRect, type RepairPatch, unionOf } from '../../../common/edit/pixelRect.ts';
import type { BasePixels } from './basePixels.ts';
import { type AlignedCloneSource, buildAlignedCloneSource, cloneOffsetOf } from './cloneSource.ts';
import { copyArea, cropRgba, emptyArea, pasteRgba, withPatch } from './pixels.ts';
import { type Crop, planCrops } from './planCrops.ts';
import { maskRgbaIn, paintedBoxesOf, type RegionMask } from './regionMask.ts';

const INPAINT_RADIUS = 5;

export interface MaskedRegion {
  mask: RegionMask;
  /** What to clone, in fractions of the source. Without it the region is filled from its surroundings. */
  referenceRect: Rectangle | null;
}

export interface RepairOptions {
  inpaint(request: BrushRepairInpaintRequest): Promise<Pick<BrushRepairInpaintResult, 'rgba'>>;
  /** Told of a crop whose reply is unusable. Unless it throws, the repair goes on without that crop. */
  onSkipped(problem: string): void;
  /** Once aborted, no further request is made and the repair rejects. */
  signal?: AbortSignal;
}

/**
 * Repairs the clone regions, each by itself and in their order, then all others together. Each pass sees what those
 * before it have repaired. One request is under way at a time.
 */
export async function repairRegions(
  base: BasePixels,
  regions: readonly MaskedRegion[],
  options: RepairOptions,
): Promise<RepairPatch[]> {
  let patches: RepairPatch[] = [];
  for (const { mask, referenceRect } of regions)
    if (referenceRect) patches = await clonePass(base, patches, mask, referenceRect, options);
  const automatic = regions.filter(({ referenceRect }) => !referenceRect).map(({ mask }) => mask);
  return automaticPass(base, patches, automatic, options);
}

async function clonePass(
  base: BasePixels,
  earlier: RepairPatch[],
  mask: RegionMask,
  referenceRect: Rectangle,
  options: RepairOptions,
): Promise<RepairPatch[]> {
  const painted = paintedBoxesOf(mask);
  if (painted.length === 0) return earlier;
  const offset = cloneOffsetOf(painted.reduce(unionOf), referenceRect, base);
  let patches = earlier;
  for (const crop of planCrops(painted, base)) {
    const clone = buildAlignedCloneSource(patched(base, earlier), crop.target, offset);
    patches = await repairCrop(
      base,
      patches,
      crop,
      { maskRgba: maskRgbaIn([mask], crop.target), ...clone },
      options,
    );
  }
  return patches;
}

async function automaticPass(
  base: BasePixels,
  earlier: RepairPatch[],
  masks: readonly RegionMask[],
  options: RepairOptions,
): Promise<RepairPatch[]> {
  let patches = earlier;
  const repaired: PixelRect[] = [];
  for (const crop of planCrops(masks.flatMap(paintedBoxesOf), base)) {
    const maskRgba = maskRgbaIn(masks, crop.target);
    // A section of a long stroke goes on from where the one before it ended, so that no seam shows.
    for (const done of repaired.flatMap((rect) => intersectionOf(rect, crop.target) ?? []))
      copyArea(emptyArea(done, 4), { rect: crop.target, bytes: maskRgba }, 4);
    patches = await repairCrop(base, patches, crop, { maskRgba }, options);
    repaired.push(crop.kept);
  }
  return patches;
}

/** The reply's alpha is the larger of the crop's and the mask's, so what was repaired stays repaired. */
async function repairCrop(
  base: BasePixels,
  patches: RepairPatch[],
  { target, kept }: Crop,
  paint: { maskRgba: Uint8Array } & AlignedCloneSource,
  { inpaint, onSkipped, signal }: RepairOptions,
): Promise<RepairPatch[]> {
  signal?.throwIfAborted();
  const rgba = patched(base, patches).read(target);
  const size = { width: target.w, height: target.h };
  const reply = await inpaint({
    rgba,
    ...size,
    ...paint,
    referenceRect: null,
    inpaintRadius: INPAINT_RADIUS,
  });
  signal?.throwIfAborted();
  if (reply.rgba.length !== rgba.length) {
    onSkipped(`the reply has ${reply.rgba.length} bytes instead of ${rgba.length}`);
    return patches;
  }
  const patch = { rect: target, rgba };
  pasteRgba(cropRgba({ rect: target, rgba: reply.rgba }, kept), patch);
  return withPatch(patches, patch);
}

function patched(base: BasePixels, patches: readonly RepairPatch[]): BasePixels {
  const read = (rect: PixelRect) => {
    const crop = { rect, rgba: base.read(rect) };
    for (const patch of patches) pasteRgba(patch, crop);
    return crop.rgba;
  };
  return { ...base, read };
}
