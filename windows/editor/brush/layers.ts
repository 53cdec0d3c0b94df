/**
 * Keeps the two canvases of the brush drawn. They follow the stores directly, so a pointer move renders no component.
 */
import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { haveSameItems } from '../../../common/base/memoize.ts';
import type { BrushCoordinateOptions } from '../../../common/edit/brushGeometry.ts';
import { EMPTY_MASK } from '../../brush/index.ts';
import { MaskRenderer, type RenderSource } from '../../edit/index.ts';
import { type EditorState, useEditor } from '../session/editorStore.ts';
import { viewOf } from '../surface/drawCanvas.ts';
import { liveDrawingOf, shownInputsOf } from '../surface/shown.ts';
import { currentBrushRepair, isBrushTakingInput, maskOf, referenceOf, useBrush } from './brushStore.ts';
import { type BrushMarks, drawBrushMarks } from './drawBrushLayer.ts';
import { draggedRectOf } from './gestures.ts';
import { getBrushCoordinateOptions, layerViewOf, placeLayer } from './overlayView.ts';
import { activeRegionOf } from './regions.ts';

/** All that decides where a pixel of the source is shown. */
function geometryInputsOf(state: EditorState): unknown[] {
  // A flat list, so that it can be compared item by item: a new state object with the same values
  // here causes no new geometry.
  return [...shownInputsOf(state), ...Object.values(viewOf(state))];
}

/** Draws now, and in the next frame whenever one of the inputs has changed. Returns what stops it. */
function keepDrawn(inputsOf: () => unknown[], draw: () => void): () => void {
  let drawn: unknown[] = [];
  let frame: number | undefined;
  const update = () => {
    // Cleared before drawing, so that a change made meanwhile can ask for another frame.
    frame = undefined;
    const inputs = inputsOf();
    // The subscriptions report every change of either store, and most drawings depend on only a
    // part of them.
    if (haveSameItems(drawn, inputs)) return;
    drawn = inputs;
    draw();
  };
  const schedule = () => {
    // Several changes before the next frame share one request.
    frame ??= requestAnimationFrame(update);
  };
  update();
  return combineDisposers([
    () => cancelAnimationFrame(frame ?? 0),
    useEditor.subscribe(schedule),
    useBrush.subscribe(schedule),
  ]);
}

/**
 * This is the stored mask, so a stroke under way is not in it until it is stored; the other layer
 * draws its segments. Without paint the shared EMPTY_MASK is given, which compares as unchanged
 * from frame to frame.
 */
function activeMask() {
  const region = activeRegionOf(currentBrushRepair());
  return (region && maskOf(region)?.mask) ?? EMPTY_MASK;
}

/** Shows the active region in a new canvas inside `host`. Painting goes on without it when the GPU fails. */
export function showMaskLayer(host: HTMLElement, source: RenderSource): () => void {
  const canvas = host.appendChild(document.createElement('canvas'));
  const life = new AbortController();
  const start = (renderer: MaskRenderer) => {
    // The layer may be taken away while the renderer is being made. Throwing here prevents
    // subscriptions that nothing would end, and the catch below stays silent once the signal is
    // aborted.
    life.signal.throwIfAborted();
    const stop = keepDrawn(
      () => [activeMask(), ...geometryInputsOf(useEditor.getState())],
      () => {
        const state = useEditor.getState();
        const drawing = liveDrawingOf(state);
        // The renderer was made for one source. Once the editor shows another, nothing is drawn,
        // so that the mask is not laid over the wrong picture.
        if (!drawing || state.picture?.source !== source) return;
        const view = layerViewOf(state);
        placeLayer(canvas, view.region);
        renderer.draw(activeMask(), drawing, view);
      },
    );
    life.signal.addEventListener('abort', stop);
  };
  MaskRenderer.onCanvas(canvas, source, life.signal)
    .then(start)
    .catch((error) => life.signal.aborted || console.error('[EditMode] Could not show the mask:', error));
  return () => {
    // Also ends the subscriptions, through the listener that start has added.
    life.abort();
    canvas.remove();
  };
}

function currentMarks(): BrushMarks {
  const { gesture, hover, isSizeFlashing } = useBrush.getState();
  const state = currentBrushRepair();
  const region = activeRegionOf(state);
  // While a new reference is dragged, the stored one stays visible beside it. Both are in
  // fractions of the source; whichever is absent is filtered out below.
  const references = [region && referenceOf(region), gesture?.kind === 'reference' && draggedRectOf(gesture)];
  return {
    segments: gesture?.kind === 'stroke' ? gesture.segments : [],
    references: references.filter((rect) => !!rect),
    radius: state.brushRadiusPx,
    hover: isBrushTakingInput(useEditor.getState()) ? hover : null,
    isSizeFlashing,
  };
}

export function showBrushLayer(canvas: HTMLCanvasElement): () => void {
  // The options are kept as one object while the geometry is unchanged. drawSegment reuses a
  // mapped path only for the identical options object, so making new ones for each frame would
  // send every segment through the lens again.
  let geometry: { inputs: unknown[]; options: BrushCoordinateOptions | null } = { inputs: [], options: null };
  return keepDrawn(
    () => [useBrush.getState(), useEditor.getState()],
    () => {
      const state = useEditor.getState();
      const inputs = geometryInputsOf(state);
      if (!haveSameItems(geometry.inputs, inputs))
        geometry = { inputs, options: getBrushCoordinateOptions(state) };
      if (geometry.options) drawBrushLayer(canvas, state, geometry.options);
    },
  );
}

function drawBrushLayer(
  canvas: HTMLCanvasElement,
  state: EditorState,
  options: BrushCoordinateOptions,
): void {
  const context = canvas.getContext('2d');
  if (!context) return;
  const { size, region } = layerViewOf(state);
  placeLayer(canvas, region);
  // Assigning a canvas its size clears it and its state, even when the size is the same, so it is
  // done only on a change.
  if (canvas.width !== size.width || canvas.height !== size.height) Object.assign(canvas, size);
  // Clears the last frame and its transform; otherwise the scale and translation below would add
  // up.
  context.reset();
  const { displayW, displayH } = options;
  // Maps display pixels to the canvas, which covers only the region. With displayW 1200, a region
  // from 0.5 to 1 and a canvas 600 wide, the scale is 600 / (0.5 * 1200) = 1 and the shift is
  // -600, so display x 900 lands at 300. The shift comes after the scale because it is in display
  // pixels.
  context.scale(size.width / (region.w * displayW), size.height / (region.h * displayH));
  context.translate(-region.x * displayW, -region.y * displayH);
  // The centre of the visible region, not of the picture: in the same example (0.5 + 0.25) * 1200
  // = 900.
  const middle = { x: (region.x + region.w / 2) * displayW, y: (region.y + region.h / 2) * displayH };
  drawBrushMarks(context, currentMarks(), options, middle);
}
