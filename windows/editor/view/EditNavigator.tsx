/*
 * Shows a miniature of the whole picture with a box around the part in view, and moves that part
 * by mouse. The canvas is drawn outside React: a ref callback watches the store and reads the
 * pixels back from the live renderer, at a limited rate. The box and the percentage are ordinary
 * components that follow zoom and centre. A press or drag goes the other way, from a place in the
 * miniature to a new view in the store.
 */
import { clamp, throttle } from 'es-toolkit';
import type { MouseEvent } from 'react';
import type { Point } from '../../../common/edit/matrix.ts';
import { useI18n } from '../../i18n/index.ts';
import { isPrimaryPress, tooltip } from '../../ui/index.ts';
import { type EditorState, useEditor, watchEditor } from '../session/editorStore.ts';
import { getShownStill } from '../surface/liveSurface.ts';
import { shownInputsOf, shownSizeOf } from '../surface/shown.ts';
import styles from './EditNavigator.module.css';
import { followDrag } from './followDrag.ts';
import { fitPercentOf, showView, viewOf } from './viewport.ts';
import { FIT, pannedView, visiblePart } from './zoom.ts';

const HEIGHT = 120;
const REFRESH_MS = 250;
/** Without this limit, the canvas for a long panorama would be more than a GPU can draw. */
const MAX_WIDTH = 4096;

/**
 * Falls back to a square while there is no size, which avoids a division by zero.
 */
function aspectOf(state: EditorState): number {
  const { width, height } = shownSizeOf(state);
  return width > 0 && height > 0 ? width / height : 1;
}

/** The whole picture, with the part that is in view. Pressing or dragging in it moves that part. */
export function EditNavigator() {
  const { t } = useI18n();
  const aspect = useEditor(aspectOf);
  // 0 stands for an unknown fit, and then neither the percentage nor the box is shown.
  const percent = useEditor((state) => Math.round((fitPercentOf(state) ?? 0) * state.zoom));
  return (
    <section>
      <div className={styles.header}>
        <h3>{t('edit.navigator.title')}</h3>
        <button type="button" {...tooltip(t('edit.navigator.fitTitle'))} onClick={() => showView(FIT)}>
          {t('edit.navigator.fit')}
        </button>
      </div>
      <div className={styles.room} style={{ height: HEIGHT }}>
        <div
          className={styles.miniature}
          style={{ width: Math.round(HEIGHT * aspect), aspectRatio: aspect }}
          data-navigator
          aria-hidden
          onMouseDown={moveView}
        >
          <canvas ref={followPicture} />
          {percent > 0 && <VisiblePart />}
        </div>
      </div>
      <div className={styles.caption}>{percent > 0 && `View ${percent}%`}</div>
    </section>
  );
}

function VisiblePart() {
  const zoom = useEditor((state) => state.zoom);
  const center = useEditor(({ viewportCenter }) => viewportCenter);
  const { x, y, w, h } = visiblePart({ zoom, center });
  const [left, top, width, height] = [x, y, w, h].map((fraction) => `${fraction * 100}%`);
  return <div className={styles.visiblePart} data-is-whole={w === 1} style={{ left, top, width, height }} />;
}

function moveView(press: MouseEvent): void {
  if (!isPrimaryPress(press)) return;
  // Measured once at the press. Later positions are the press plus the movement since, as a
  // fraction of this box.
  const box = press.currentTarget.getBoundingClientRect();
  const centre = ({ x, y }: Point) => {
    const point = {
      x: (press.clientX + x - box.left) / box.width,
      y: (press.clientY + y - box.top) / box.height,
    };
    showView(pannedView(viewOf(useEditor.getState()), point));
  };
  // A press without any movement already centres the view there.
  centre({ x: 0, y: 0 });
  followDrag(press, centre);
}

/** Draws the miniature a few times a second while the picture changes, and not at all while it rests. */
function followPicture(canvas: HTMLCanvasElement): () => void {
  // With the trailing edge only, a burst of changes costs one drawing per interval, and the last
  // change is still drawn, since `drawMiniature` reads the state when it runs.
  const drawSoon = throttle(() => drawMiniature(canvas), REFRESH_MS, { edges: ['trailing'] });
  const stop = watchEditor(
    (state) => [...shownInputsOf(state), state.edit.brushRepair],
    ({ picture }) => {
      // Nothing has to be rendered without a picture, so the old miniature is wiped at once
      // instead of lingering for up to 250 ms.
      if (!picture) drawMiniature(canvas);
      else drawSoon();
    },
  );
  // React calls this when the canvas goes away. Without the cancel, a waiting drawing would still
  // run for it.
  return () => {
    stop();
    drawSoon.cancel();
  };
}

function drawMiniature(canvas: HTMLCanvasElement): void {
  const state = useEditor.getState();
  const live = state.picture && getShownStill().live;
  // Setting a size also clears a canvas, so this comes before the early return, and a missing
  // picture leaves it blank. At a pixel ratio of 2 and an aspect of 1.5 it gets 360 × 240.
  canvas.height = Math.round(HEIGHT * window.devicePixelRatio);
  canvas.width = clamp(Math.round(canvas.height * aspectOf(state)), 1, MAX_WIDTH);
  if (!live || live.renderer.isLost) return;
  const { width, height } = canvas;
  try {
    canvas.getContext('2d')?.putImageData(live.renderer.readPixels(live.drawing, { width, height }), 0, 0);
  } catch (error) {
    console.warn('[EditMode] the miniature could not be drawn:', error);
  }
}
