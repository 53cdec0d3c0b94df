/** Converts between places on the screen and places in the source, for the layers of the brush. */
import { clampUnit } from '../../../common/base/numbers.ts';
import type { Rectangle } from '../../../common/base/rectangle.ts';
import { type BrushCoordinateOptions, displayUvToBrushSourceUv } from '../../../common/edit/brushGeometry.ts';
import type { Point } from '../../../common/edit/matrix.ts';
import { brushCoordinateOptionsOf, type MaskView } from '../../edit/index.ts';
import type { EditorState } from '../session/editorStore.ts';
import { visiblePartOf } from '../surface/canvasPlan.ts';
import { viewOf } from '../surface/drawCanvas.ts';
import { fitSizeOf, liveDrawingOf } from '../surface/shown.ts';

/** How far beyond an edge of the source a point still counts as on it. */
const EDGE_TOLERANCE = 1e-3;

/** "Display" pixels are layout pixels of the whole picture at its present zoom. */
export function getBrushCoordinateOptions(state: EditorState): BrushCoordinateOptions | null {
  const drawing = liveDrawingOf(state);
  const { width, height } = fitSizeOf(state);
  if (!drawing || !state.picture || width === 0) return null;
  const shown = { width: width * state.zoom, height: height * state.zoom };
  return brushCoordinateOptionsOf(drawing, state.picture.source, shown);
}

/** The source pixel under a pointer; null off the source. `frame` is the picture's place on the screen. */
export function getBrushNaturalPoint(
  { clientX, clientY }: Pick<PointerEvent, 'clientX' | 'clientY'>,
  frame: Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>,
  options: BrushCoordinateOptions,
): Point | null {
  const [u, v] = [(clientX - frame.left) / frame.width, (clientY - frame.top) / frame.height];
  const place = displayUvToBrushSourceUv(u, v, options);
  const isOnSource = (along: number) => along >= -EDGE_TOLERANCE && along <= 1 + EDGE_TOLERANCE;
  if (!place || !isOnSource(place.u) || !isOnSource(place.v)) return null;
  return { x: clampUnit(place.u) * options.sourceW, y: clampUnit(place.v) * options.sourceH };
}

/** A layer covers only what is visible of the picture, so that it is as sharp as the screen at any zoom. */
export function layerViewOf(state: EditorState): MaskView {
  const view = viewOf(state);
  const region = visiblePartOf(view, 0);
  const pixelsOf = (length: number) => Math.max(1, Math.round(length * view.zoom * view.pixelScale));
  return {
    region,
    size: { width: pixelsOf(region.w * view.fit.width), height: pixelsOf(region.h * view.fit.height) },
  };
}

export function placeLayer({ style }: HTMLElement, { x, y, w, h }: Rectangle): void {
  style.transform = `translate(${x * 100}%, ${y * 100}%) scale(${w}, ${h})`;
}
