/*
 * Shows the crop's size in pixels and megapixels, with the whole picture's size below it when the
 * crop cuts something away.
 */
import { useShallow } from 'zustand/react/shallow';
import { getRotatedCropNaturalSize } from '../../../../common/edit/crop.ts';
import { cropPixelSizeOf, wholePictureLabel } from '../../frame/badges.ts';
import { type EditorState, useEditor } from '../../session/editorStore.ts';
import { baseRotation90Of, displaySizeOf, sourcePathOf } from '../../session/selectors.ts';
import panel from '../panel.module.css';

function sizeLinesOf(state: EditorState): string[] {
  const turned = getRotatedCropNaturalSize(displaySizeOf(state), baseRotation90Of(state));
  const { w, h, isCut } = cropPixelSizeOf(state.edit, turned);
  // Megapixels are the product over a million: 6000 × 4000 reads "24.00 MP".
  const crop = `Crop: ${w} × ${h} px / ${((w * h) / 1e6).toFixed(2)} MP`;
  return isCut ? [crop, `${wholePictureLabel(sourcePathOf(state))}: ${turned.w} × ${turned.h} px`] : [crop];
}

export function CropSizeReadout() {
  // The selector builds a new array on each call, so the lines must be compared one by one; by
  // reference they would look changed every time. `source` is undefined for an uncut picture.
  const [crop, source] = useEditor(useShallow(sizeLinesOf));
  return (
    <div className={panel.help}>
      <div>{crop}</div>
      {source && <div>{source}</div>}
    </div>
  );
}
