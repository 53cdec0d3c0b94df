// Where things of the original lie in the picture of its saved edit, and how large that picture is.
import { clampUnit } from '../base/numbers.ts';
import type { AfPoint } from '../metadata/fileMetadata.ts';
import { rotateAfPointForPreRotated } from '../metadata/orientation.ts';
import { displaySizeForOrientation, type PixelSize } from '../metadata/pixelSize.ts';
import { type BrushCoordinateOptions, brushGeometryUvToDisplayUv } from './brushGeometry.ts';
import { placeOnSensor } from './cameraCrop.ts';
import { getRotatedCropNaturalSize } from './crop.ts';
import { type Edit, editToDraw } from './edit.ts';
import { type EditPayload, paramsInRange } from './editParams.ts';
import { inscribedScaleForRotation } from './geometry.ts';

/** The file's own picture. */
interface Original {
  /** EXIF orientation, 1 to 8. */
  sourceOrientation: number;
  /** The size of its preview as it is seen, where that is known. */
  displayWidth?: number;
  displayHeight?: number;
}

/** The long edge of the edited previews that the editor stores. */
const STORED_PREVIEW_EDGE = 2048;

/**
 * The size of the edited picture at the file's full resolution: `display` as it is seen, and `resolution` turned like
 * the one in the metadata.
 */
export function editedSizes(row: EditPayload, resolution: PixelSize, original: Original) {
  const edit = editToDraw(row);
  const upright = displaySizeForOrientation(resolution, original.sourceOrientation);
  const { displayW, displayH } = mappingOf(edit, placeOf(upright, edit, original).sensor);
  const display = { w: Math.round(displayW), h: Math.round(displayH) };
  if (!(display.w > 0 && display.h > 0)) return undefined;
  return { display, resolution: displaySizeForOrientation(display, original.sourceOrientation) };
}

function placeOf(size: PixelSize, { sourceCropRect }: Edit, { displayWidth, displayHeight }: Original) {
  const jpeg = displayWidth && displayHeight ? { w: displayWidth, h: displayHeight } : undefined;
  return placeOnSensor(size, sourceCropRect, jpeg);
}

/** The box around the focus area in a stored edited preview. Undefined when the crop has cut it away. */
export function transformAfPointForEditedPreview(
  recorded: AfPoint,
  row: EditPayload,
  original: Original,
): AfPoint | undefined {
  const edit = editToDraw(row);
  const point = rotateAfPointForPreRotated(recorded, original.sourceOrientation);
  const { w, h } = point;
  const place = placeOf({ w: point.imgW, h: point.imgH }, edit, original);
  const [x, y] = [point.x + place.x, point.y + place.y];
  const mapping = mappingOf(edit, place.sensor);
  const corners = [x - w / 2, x + w / 2].flatMap((cornerX) =>
    [y - h / 2, y + h / 2].flatMap(
      (cornerY) =>
        brushGeometryUvToDisplayUv(cornerX / mapping.sourceW, cornerY / mapping.sourceH, mapping) ?? [],
    ),
  );
  if (corners.length < 4) return undefined;

  const across = spanInPicture(corners.map(({ u }) => u));
  const down = spanInPicture(corners.map(({ v }) => v));
  if (across.length === 0 || down.length === 0) return undefined;
  const scale = Math.min(1, STORED_PREVIEW_EDGE / Math.max(mapping.displayW, mapping.displayH));
  const outW = Math.max(1, Math.round(mapping.displayW * scale));
  const outH = Math.max(1, Math.round(mapping.displayH * scale));
  return {
    ...point,
    x: across.centre * outW,
    y: down.centre * outH,
    w: across.length * outW,
    h: down.length * outH,
    imgW: outW,
    imgH: outH,
  };
}

function spanInPicture(places: readonly number[]) {
  const from = clampUnit(Math.min(...places));
  const to = clampUnit(Math.max(...places));
  return { centre: (from + to) / 2, length: to - from };
}

/** How the renderer maps an upright source of this size to the edited picture, without scaling it. */
function mappingOf(edit: Edit, source: PixelSize): BrushCoordinateOptions {
  const { cropRect, autoCropEnabled } = edit;
  const { rotation, transformH, transformV } = paramsInRange(edit.params);
  const turns = edit.baseRotationDelta90;
  const frame = getRotatedCropNaturalSize(source, turns);
  const scale = inscribedScaleForRotation(rotation, frame.w, frame.h, autoCropEnabled);
  return {
    sourceW: source.w,
    sourceH: source.h,
    displayW: cropRect.w * frame.w * scale,
    displayH: cropRect.h * frame.h * scale,
    cropRect,
    baseRotation90: turns,
    effectiveBaseRotation90: turns,
    rotationDeg: rotation,
    autoCropEnabled,
    transformH,
    transformV,
    lensfunProfile: null,
  };
}
