import type { Edit } from '../../../common/edit/edit.ts';
import type { EditEngine } from '../../../common/edit/engine.ts';
import { stripUnsupportedHlgHeifParams } from '../../../common/edit/hlg.ts';
import { canUseHlgHeifExport, isHlgLikeValue } from '../../../common/export/hlgHeif.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';

export type HlgHints = Pick<FileMetadata, 'profile' | 'colorTransfer'> | null | undefined;

/** Whether a still is HLG, as far as can be told without decoding it. */
export const isHlgStill = (metadata: HlgHints, edit: Edit) =>
  [metadata?.profile, metadata?.colorTransfer, edit.pictureControl].some(isHlgLikeValue);

/** Whether a HEIF of the still is made by the camera maker's SDK, in place of our renderer. */
export function isNikonHlgHeifSource(still: {
  sourcePath: string;
  engine: EditEngine;
  metadata: HlgHints;
  edit: Edit;
}): boolean {
  return canUseHlgHeifExport(still.sourcePath, isHlgStill(still.metadata, still.edit), still.engine);
}

/**
 * Whether the edit has adjustments that stop an HLG export, since the SDK can't make them. It can't make tone curves
 * and repairs either, but those are left out without stopping the export.
 */
export function hasHlgHeifIncompatibleEdits(edit: Edit): boolean {
  const lensModes = [edit.librawDistortionMode, edit.librawVignetteMode, edit.sdkLensProfileMode];
  return (
    stripUnsupportedHlgHeifParams(edit.params) !== edit.params ||
    lensModes.some((mode) => mode !== null && mode !== 'off') ||
    edit.lensfunCandidateKeyOverride !== null
  );
}
