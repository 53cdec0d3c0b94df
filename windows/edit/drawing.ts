import { parseRecordJson } from '../../common/base/json.ts';
import type { Size } from '../../common/base/size.ts';
import type { RawCameraMatch } from '../../common/edit/cameraMatch.ts';
import { type CropRect, getRotatedCropNaturalSize } from '../../common/edit/crop.ts';
import { type Edit, editToDraw } from '../../common/edit/edit.ts';
import { type EditPayload, paramsInRange } from '../../common/edit/editParams.ts';
import { inscribedScaleForRotation } from '../../common/edit/geometry.ts';
import {
  type LensCorrectionProfile,
  lensfunCorrectionsIncludeGeometry,
} from '../../common/edit/lens/profile.ts';

/** All that decides how a source is drawn. */
export interface Drawing
  extends Pick<Edit, 'params' | 'cropRect' | 'autoCropEnabled' | 'toneCurveEnabled' | 'toneCurveChannels'> {
  /** Quarter turns to the right. */
  readonly baseRotation90: number;
  /** A profile that was made for a source of another size is ignored. */
  readonly lensfunProfile?: LensCorrectionProfile | null;
  /** Leaves the empty border of a lens correction in the picture, which is otherwise trimmed away. */
  readonly showsLensBorder?: boolean;
  /** Replaces the source's own camera match. */
  readonly cameraMatch?: RawCameraMatch | null;
}

export const drawingOf = (edit: Edit): Drawing => ({ ...edit, baseRotation90: edit.baseRotationDelta90 });

/** Null when the sliders can't be read. A crop state that can't be read leaves the whole frame. */
export function drawingOfSavedEdit(row: EditPayload): Drawing | null {
  return parseRecordJson(row.paramsJson) && drawingOf(editToDraw(row));
}

/** The frame to which the crop refers, in pixels of the source: turned, and shrunk by auto crop. */
function straightenedFrameOf(drawing: Drawing, source: Size): Size {
  const { w, h } = getRotatedCropNaturalSize({ w: source.width, h: source.height }, drawing.baseRotation90);
  const scale = inscribedScaleForRotation(
    paramsInRange(drawing.params).rotation,
    w,
    h,
    drawing.autoCropEnabled,
  );
  return { width: w * scale, height: h * scale };
}

export interface OutputSizeOptions {
  /** The longest edge of a preview or thumbnail; 0 keeps the crop's own size. The picture is never enlarged. */
  maxSize?: number;
  /** Replaces the computed sides, whatever their aspect. */
  forcedOutputSize?: Partial<Size> | null;
}

/** Goes by the user's crop: the trim of a lens correction never changes the size. A side may come out as 0. */
export function outputSizeOf(
  drawing: Drawing,
  source: Size,
  { maxSize = 0, forcedOutputSize }: OutputSizeOptions = {},
): Size {
  const frame = straightenedFrameOf(drawing, source);
  const width = Math.round(drawing.cropRect.w * frame.width);
  const height = Math.round(drawing.cropRect.h * frame.height);
  if (width === 0 || height === 0) return { width, height };
  const scale = maxSize > 0 ? Math.min(1, maxSize / Math.max(width, height)) : 1;
  return {
    width: Math.round(forcedOutputSize?.width ?? width * scale),
    height: Math.round(forcedOutputSize?.height ?? height * scale),
  };
}

/**
 * The crop as it is drawn. Where the edit leaves source pixels in their grid, the crop begins and ends with a whole
 * pixel, or each pixel of the picture would be a blend of its neighbours.
 */
export function drawnCropOf(drawing: Drawing, source: Size): CropRect {
  const { cropRect, baseRotation90 } = drawing;
  if (leavesPixelGrid(drawing)) return cropRect;
  const frame = getRotatedCropNaturalSize({ w: source.width, h: source.height }, baseRotation90);
  const along = (start: number, length: number, pixels: number) => {
    const count = Math.max(1, Math.round(length * pixels));
    return [Math.min(Math.round(start * pixels), pixels - count) / pixels, count / pixels] as const;
  };
  const [x, w] = along(cropRect.x, cropRect.w, frame.w);
  const [y, h] = along(cropRect.y, cropRect.h, frame.h);
  return { x, y, w, h };
}

/** How an off-screen picture is drawn. */
export interface Sampling {
  /** Where this is more than the picture's size, the drawing is reduced afterwards. */
  drawnSize: Size;
  /** Whether source pixels are blended. Where each has its own drawn pixel, that would only soften them. */
  isSmoothed: boolean;
}

/**
 * A small picture is the full one, reduced: drawn at its own size, it would show moiré, all the noise and too much
 * sharpening. Previews and thumbnails save time by starting from half the size.
 */
export function samplingOf(drawing: Drawing, source: Size, options: OutputSizeOptions): Sampling {
  const full = outputSizeOf(drawing, source);
  const size = outputSizeOf(drawing, source, options);
  const isHalved =
    !options.forcedOutputSize && full.width >= 2 * size.width && full.height >= 2 * size.height;
  const drawn = (side: keyof Size) => Math.max(size[side], Math.ceil(full[side] / (isHalved ? 2 : 1)));
  return {
    drawnSize: { width: drawn('width'), height: drawn('height') },
    isSmoothed: isHalved || leavesPixelGrid(drawing),
  };
}

function leavesPixelGrid({ params, lensfunProfile }: Drawing): boolean {
  return (
    [params.rotation, params.transformH, params.transformV].some(Boolean) ||
    lensfunCorrectionsIncludeGeometry(lensfunProfile?.availableCorrections)
  );
}
