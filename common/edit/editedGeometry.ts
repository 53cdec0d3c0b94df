// Where things of the original lie in the picture of its saved edit, and how large that picture is.
import { clampUnit } from '../base/numbers.ts';
import type { AfPoint } from '../metadata/fileMetadata.ts';
import { rotateAfPointForPreRotated } from '../metadata/orientation.ts';
import { displaySizeForOrientation, type PixelSize } from '../metadata/pixelSize.ts';
import { type BrushCoordinateOptions, brushGeometryUvToDisplayUv } from './brushGeometry.ts';
import { getRotatedCropNaturalSize } from './crop.ts';
import { editToDraw } from './edit.ts';
import { type EditPayload, paramsInRange } from './editParams.ts';
import { inscribedScaleForRotation } from './geometry.ts';

interface Turn {
  /** EXIF orientation, 1 to 8. */
  sourceOrientation: number;
}

/** The long edge of the edited previews that the editor stores. */
const STORED_PREVIEW_EDGE = 2048;

/**
 * The size of the edited picture at the file's full resolution: `display` as it is seen, and `resolution` turned like
 * the one in the metadata.
 */
export function editedSizes(row: EditPayload, resolution: PixelSize, turn: Turn) {
  const { displayW, displayH } = mappingOf(
    row,
    displaySizeForOrientation(resolution, turn.sourceOrientation),
  );
  const display = { w: Math.round(displayW), h: Math.round(displayH) };
  if (!(display.w > 0 && display.h > 0)) return undefined;
  return { display, resolution: displaySizeForOrientation(display, turn.sourceOrientation) };
}

/** The box around the focus area in a stored edited preview. Undefined when the crop has cut it away. */
export function transformAfPointForEditedPreview(
  recorded: AfPoint,
  row: EditPayload,
  turn: Turn,
): AfPoint | undefined {
  const point = rotateAfPointForPreRotated(recorded, turn.sourceOrientation);
  const { x, y, w, h, imgW, imgH } = point;
  const mapping = mappingOf(row, { w: imgW, h: imgH });
  const corners = [x - w / 2, x + w / 2].flatMap((cornerX) =>
    [y - h / 2, y + h / 2].flatMap(
      (cornerY) => brushGeometryUvToDisplayUv(cornerX / imgW, cornerY / imgH, mapping) ?? [],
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
function mappingOf(row: EditPayload, source: PixelSize): BrushCoordinateOptions {
  const edit = editToDraw(row);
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
