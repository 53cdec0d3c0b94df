/** The view on the picture, as the editor's store holds it. */
import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { resolveCssToPhysicalPixelScale } from '../../../common/edit/viewport.ts';
import { outputSizeOf, storedPreference } from '../../edit/index.ts';
import { type EditorState, useEditor } from '../session/editorStore.ts';
import { displaySizeOf } from '../session/selectors.ts';
import { fitSizeOf, liveDrawingOf } from '../surface/shown.ts';
import { FIT, type View, viewAt } from './zoom.ts';

/** The percentage to which a double click zooms: where the zoom slider was last left. */
export const zoomTarget = storedPreference('kivoma-edit-zoom-target', (text) => {
  const percent = Number.parseFloat(text ?? '');
  return Number.isFinite(percent) && percent >= 10 ? percent : 100;
});

export const viewOf = ({ zoom, viewportCenter }: EditorState): View => ({ zoom, center: viewportCenter });

export const showView = ({ zoom, center }: View) => useEditor.setState({ zoom, viewportCenter: center });

/** Display pixels for each source pixel of the fitted picture, in percent; null while there is none. */
export function fitPercentOf(state: EditorState): number | null {
  const drawing = liveDrawingOf(state);
  // Not the size of what is drawn, which may be a small preview.
  const { w: width, h: height } = displaySizeOf(state);
  const shown = drawing ? outputSizeOf(drawing, { width, height }).width : 0;
  const fitted = fitSizeOf(state).width;
  return fitted > 0 && shown > 0 ? ((fitted * state.pixelScale) / shown) * 100 : null;
}

export function zoomToPercent(percent: number): void {
  const state = useEditor.getState();
  const fitPercent = fitPercentOf(state);
  if (fitPercent) showView(viewAt(percent / fitPercent, state.viewportCenter));
  zoomTarget.write(percent);
}

/** Keeps the store told of the room for the picture and of the display under the window. Returns its end. */
export function followRoom(room: HTMLDivElement): () => void {
  const observer = new ResizeObserver(() => {
    useEditor.setState({ areaSize: { width: room.clientWidth, height: room.clientHeight } });
    void refreshDisplayMetrics();
  });
  observer.observe(room);
  // A page that is not shown gets no reports from the observer.
  useEditor.setState({ areaSize: { width: room.clientWidth, height: room.clientHeight } });
  void refreshDisplayMetrics();
  return combineDisposers([
    () => observer.disconnect(),
    window.vexaAPI.onDisplayMetricsChanged(refreshDisplayMetrics),
  ]);
}

async function refreshDisplayMetrics(): Promise<void> {
  const display = await window.vexaAPI.editmodeGetDisplayMetrics().catch((error) => {
    console.warn('[EditMode] Could not read the display metrics:', error);
    return null;
  });
  useEditor.setState({ pixelScale: resolveCssToPhysicalPixelScale(display, window.devicePixelRatio) });
}

/** What follows when a slider loses the focus, and when one must lose it. Returns its end. */
export function followFocus(): () => void {
  return useEditor.subscribe(({ focusedSlider, cropEnabled }, before) => {
    // The next still and an undo close the crop tool too, and its size must not be changed unseen.
    if (focusedSlider === 'cropSize' && before.cropEnabled && !cropEnabled)
      useEditor.setState({ focusedSlider: null });
    if (focusedSlider === before.focusedSlider) return;
    if (before.focusedSlider === 'cropSize') showView(FIT);
    if (focusedSlider === null) useEditor.setState({ hud: null });
  });
}
