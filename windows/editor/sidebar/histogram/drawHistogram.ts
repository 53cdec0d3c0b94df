/*
 * Paints one filled curve for each colour channel over a dark ground with faint quarter lines. The
 * three share one vertical scale, so their heights can be compared, and they are blended by
 * addition, so overlaps look brighter.
 */
import type { EditHistogram } from '../../session/editorStore.ts';

const CHANNEL_FILLS = [
  ['r', 'rgba(255, 80, 80, 0.65)'],
  ['g', 'rgba(80, 230, 80, 0.55)'],
  ['b', 'rgba(80, 130, 255, 0.65)'],
] as const;

/** What a histogram is scaled by. The clipped values at both ends would dwarf everything else. */
export const tallestInnerBin = (counts: Uint32Array | number[]) => Math.max(...counts.slice(1, 255));

/** Fills the whole canvas; `pixelRatio` is its pixels to a CSS pixel. */
export function drawHistogram(
  context: CanvasRenderingContext2D,
  hist: EditHistogram | null,
  pixelRatio: number,
): void {
  const { width, height } = context.canvas;
  context.fillStyle = 'rgb(15, 15, 18)';
  context.fillRect(0, 0, width, height);
  if (!hist) return;
  const tallest = Math.max(...[hist.r, hist.g, hist.b].map(tallestInnerBin));
  // Dividing by 0 below would give no usable heights, so just the ground is painted.
  if (tallest === 0) return;

  drawQuarterLines(context, pixelRatio);
  // Leaves two CSS pixels free at the top: (200 - 4) / 98 makes one count 2 pixels high. The
  // clipped end bins may reach past the canvas, which cuts them off.
  const heightOfOne = (height - 2 * pixelRatio) / tallest;
  context.globalCompositeOperation = 'lighter';
  for (const [channel, fill] of CHANNEL_FILLS) {
    context.beginPath();
    context.moveTo(0, height);
    for (const [bin, count] of hist[channel].entries())
      context.lineTo((bin / 255) * width, height - count * heightOfOne);
    context.lineTo(width, height);
    context.fillStyle = fill;
    context.fill();
  }
  // The context keeps its mode, and a later ground would add to old pixels instead of covering
  // them.
  context.globalCompositeOperation = 'source-over';
}

function drawQuarterLines(context: CanvasRenderingContext2D, pixelRatio: number): void {
  const { width, height } = context.canvas;
  context.beginPath();
  for (const quarter of [1, 2, 3]) {
    const x = Math.round((width * quarter) / 4) + 0.5;
    context.moveTo(x, 0);
    context.lineTo(x, height);
  }
  context.strokeStyle = 'rgba(255, 255, 255, 0.08)';
  context.lineWidth = pixelRatio;
  context.stroke();
}
