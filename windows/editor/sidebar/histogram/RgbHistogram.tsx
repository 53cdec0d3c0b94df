/*
 * Redraws the histogram whenever `hist` changes, in a layout effect so that it is ready before the
 * browser paints.
 */
import { useLayoutEffect, useRef } from 'react';
import type { EditHistogram } from '../../session/editorStore.ts';
import { drawHistogram } from './drawHistogram.ts';
import styles from './RgbHistogram.module.css';

export function RgbHistogram({ hist }: { hist: EditHistogram | null }) {
  const element = useRef<HTMLCanvasElement>(null);
  useLayoutEffect(() => {
    const canvas = element.current;
    const context = canvas?.getContext('2d');
    if (!canvas?.clientWidth || !context) return;
    // Setting the size also clears the canvas. At a ratio of 1.5, 200 CSS pixels become 300 canvas
    // pixels.
    canvas.width = Math.round(canvas.clientWidth * devicePixelRatio);
    canvas.height = Math.round(canvas.clientHeight * devicePixelRatio);
    drawHistogram(context, hist, devicePixelRatio);
  }, [hist]);
  return <canvas ref={element} className={styles.histogram} data-histogram />;
}
