/*
 * Keeps the canvas in step with the store while drawing as seldom as possible. Each change runs
 * `update`, which settles on a plan, places the canvas with CSS, and calls the renderer only if
 * the plan or the inputs differ from those last drawn.
 */
import { debounce, isEqual } from 'es-toolkit';
import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { haveSameItems } from '../../../common/base/memoize.ts';
import { isFitZoomValue } from '../../../common/edit/viewport.ts';
import type { EditRenderer } from '../../edit/index.ts';
import { type EditorState, useEditor, watchEditor } from '../session/editorStore.ts';
import { type CanvasPlan, type CanvasView, canvasStyle, coversView, planCanvas } from './canvasPlan.ts';
import { fitSizeOf, liveDrawingOf, shownInputsOf, shownSizeOf } from './shown.ts';

/**
 * While the zoom changes, the drawn pixels are only stretched. After a rest of this length, the canvas is drawn anew.
 */
const ZOOM_REST_MS = 80;

export const viewOf = (state: EditorState): CanvasView => ({
  shown: shownSizeOf(state),
  fit: fitSizeOf(state),
  area: state.areaSize,
  pixelScale: state.pixelScale,
  zoom: state.zoom,
  center: state.viewportCenter,
});

/**
 * Draws in the same event in which the store changes the picture. `redraw` is for repairs, which aren't in the store.
 */
export function keepCanvasDrawn(renderer: EditRenderer, canvas: HTMLCanvasElement) {
  // What the canvas holds. Undefined forces a draw at the next update that has something to draw.
  let drawn: { plan: CanvasPlan; inputs: readonly unknown[] } | undefined;
  let lastZoom = useEditor.getState().zoom;

  const planFor = (view: CanvasView): CanvasPlan => {
    const wanted = planCanvas(view, renderer.maxSize);
    const isZooming = view.zoom !== lastZoom && !isFitZoomValue(view.zoom);
    // Noted at each call, so the delayed update finds the zoom unchanged, no longer counts as
    // zooming, and can take the sharp plan.
    lastZoom = view.zoom;
    // A plan that doesn't cover the view would leave a gap at the edge, so it is replaced even in
    // the middle of a zoom.
    if (!drawn || !coversView(drawn.plan, view)) return wanted;
    if (isZooming) updateWhenRested();
    // Hands back the same object on purpose, as `update` compares plans by identity. A pan within
    // the margin leaves `whole` as it was, and so costs no draw.
    return isZooming || isEqual(drawn.plan.whole, wanted.whole) ? drawn.plan : wanted;
  };

  const update = () => {
    const state = useEditor.getState();
    const drawing = liveDrawingOf(state);
    const view = viewOf(state);
    if (!drawing || view.fit.width === 0) {
      drawn = undefined;
      return;
    }
    const plan = planFor(view);
    // Comes before the early return, because a pan or zoom moves the canvas even when its pixels
    // stay.
    Object.assign(canvas.style, canvasStyle(plan, view));
    const inputs = shownInputsOf(state);
    if (plan === drawn?.plan && haveSameItems(inputs, drawn.inputs)) return;
    // A failed draw isn't remembered, so the next update tries again.
    drawn = renderer.draw(drawing, plan) ? { plan, inputs } : undefined;
  };
  const updateWhenRested = debounce(update, ZOOM_REST_MS);

  const redraw = () => {
    drawn = undefined;
    update();
  };
  const stop = combineDisposers([
    updateWhenRested.cancel,
    watchEditor((state) => [...shownInputsOf(state), ...Object.values(viewOf(state))], update),
  ]);
  return { redraw, stop };
}
