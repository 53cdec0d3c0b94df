/*
 * Measures how often each level of red, green and blue occurs in the edited picture, and puts the
 * counts in the store. The renderer draws a small copy for this once the picture has been at rest
 * for a moment.
 */
import type { EditRenderer } from '../../edit/index.ts';
import { type EditHistogram, useEditor, watchEditor } from '../session/editorStore.ts';
import { liveDrawingOf, shownInputsOf, shownSizeOf } from './shown.ts';

const HISTOGRAM_REST_MS = 180;
const SAMPLE_COUNT = 65_536;

/** Pixels that the picture doesn't cover are left out. */
function countHistogram(rgba: ArrayLike<number>): EditHistogram {
  const countsOf = (channel: number) => {
    const counts = new Uint32Array(256);
    for (let at = 0; at < rgba.length; at += 4) {
      const level = rgba[at + channel] ?? 0;
      if (rgba[at + 3] !== 0) counts[level] = (counts[level] ?? 0) + 1;
    }
    return counts;
  };
  return { r: countsOf(0), g: countsOf(1), b: countsOf(2) };
}

/** Keeps the histogram of the whole picture, even while only a part of it is on the canvas. Returns its cleanup. */
export function keepHistogram(renderer: EditRenderer): () => void {
  return watchEditor(shownInputsOf, () => {
    const timer = setTimeout(computeHistogram, HISTOGRAM_REST_MS, renderer);
    // A further change cancels the waiting timer, so a run of quick changes is measured once,
    // after the last.
    return () => clearTimeout(timer);
  });
}

function computeHistogram(renderer: EditRenderer): void {
  // Read when the timer fires, as the state may have moved on since it was set.
  const state = useEditor.getState();
  const drawing = liveDrawingOf(state);
  if (!drawing || renderer.isLost) return;
  const { width, height } = shownSizeOf(state);
  // Caps the sample near 65,536 pixels: 6000 × 4000 shrinks to 314 × 210. Small pictures aren't
  // enlarged.
  const scale = Math.min(1, Math.sqrt(SAMPLE_COUNT / (width * height)));
  try {
    const size = { width: Math.ceil(width * scale), height: Math.ceil(height * scale) };
    useEditor.setState({ histogram: countHistogram(renderer.readPixels(drawing, size).data) });
  } catch (error) {
    console.error('[EditMode] readPixels failed', error);
  }
}
