import { messageOf } from '../../../common/base/errors.ts';
import {
  type BrushRepairRegion,
  parsePersistedBrushRepairState,
} from '../../../common/edit/brushRepairState.ts';
import { inWholePicture } from '../../../common/edit/crop.ts';
import type { RepairPatch } from '../../../common/edit/pixelRect.ts';
import { decodeMask, type MaskedPicture } from '../masks/maskCodec.ts';
import { basePixelsOf, isRaw16, type RepairSource } from './basePixels.ts';
import { type MaskedRegion, repairRegions } from './repairRegions.ts';

interface StoredRepairOptions extends Pick<MaskedPicture, 'fullSize' | 'cameraCrop'> {
  /** An export must not go out with a spot that was painted away; a preview is better with the spot than missing. */
  purpose: 'export' | 'preview';
  signal?: AbortSignal;
}

/**
 * The patches that repair the regions of a stored edit, for the renderer. HLG sources get none. Rejects when the
 * inpainting fails, and for an export also when a stored region can't be applied.
 */
export async function applyBrushRepairToSource(
  source: RepairSource,
  cropJson: string | null | undefined,
  { purpose, signal, fullSize, cameraCrop }: StoredRepairOptions,
): Promise<RepairPatch[]> {
  if (!cropJson || (isRaw16(source) && source.isHLG)) return [];

  const onSkipped = (problem: string) => {
    if (purpose === 'export') throw new Error(`The healing brush's repairs could not be applied: ${problem}`);
    console.warn(`[brush-repair] left out: ${problem}`);
  };
  const attempt = async <Result>(what: string, step: () => Result | Promise<Result>) => {
    try {
      return await step();
    } catch (error) {
      return void onSkipped(`${what} is unreadable (${messageOf(error)})`);
    }
  };

  const stored = await attempt('the edit', () => regionsOf(cropJson));
  const base = stored?.length ? await attempt('the picture', () => basePixelsOf(source)) : undefined;
  if (!stored || !base) return [];

  const { width, height } = base;
  const regions: MaskedRegion[] = [];
  for (const [index, { maskPng, referenceRect }] of stored.entries()) {
    signal?.throwIfAborted();
    const placed = await attempt(`the mask of region ${index + 1}`, () =>
      decodeMask(maskPng, { width, height, fullSize, cameraCrop }),
    );
    if (placed)
      regions.push({
        mask: placed.mask,
        referenceRect: referenceRect && inWholePicture(placed.part, referenceRect),
      });
  }
  return repairRegions(base, regions, { inpaint: window.vexaAPI.brushRepairInpaint, onSkipped, signal });
}

const regionsOf = (cropJson: string): readonly BrushRepairRegion[] =>
  parsePersistedBrushRepairState(JSON.parse(cropJson)).regions;
