/** The shapes of the curve plot, in its 255 by 255 units with y pointing down. */
import { range } from 'es-toolkit';
import {
  curveFunction,
  type ToneCurveChannel,
  type ToneCurvePoints,
} from '../../../../common/edit/toneCurve.ts';
import type { EditHistogram } from '../../session/editorStore.ts';
import { tallestInnerBin } from '../histogram/drawHistogram.ts';

/**
 * Height of the tallest inner bin, whose top therefore lies at y 35.
 */
const HISTOGRAM_HEIGHT = 220;
/**
 * The smallest y a bin may reach; an outer bin taller than the inner ones is cut off here.
 */
const HISTOGRAM_HEADROOM = 8;

/**
 * Lines at 32, 64 and so on up to 224, in both directions.
 */
export const GRID_PATH = range(32, 255, 32)
  .map((at) => `M${at} 0V255M0 ${at}H255`)
  .join('');

export function curvePath(curve: ToneCurvePoints): string {
  // Sampled once for each input from 0 to 255, with the output flipped because y points down.
  const outputAt = curveFunction(curve);
  return `M${range(256)
    .map((x) => `${x} ${(255 - outputAt(x)).toFixed(2)}`)
    .join('L')}`;
}

/** Null when there is nothing to see. */
export function histogramPath({ r, g, b }: EditHistogram, channel: ToneCurveChannel): string | null {
  const counts =
    channel === 'master'
      ? Array.from(r, (red, bin) => (red + (g[bin] ?? 0) + (b[bin] ?? 0)) / 3)
      : { red: r, green: g, blue: b }[channel];
  const tallest = tallestInnerBin(counts);
  // Also keeps the division in `topOf` from dividing by zero.
  if (tallest === 0) return null;
  const topOf = (bin: number) =>
    Math.max(HISTOGRAM_HEADROOM, 255 - ((counts[bin] ?? 0) / tallest) * HISTOGRAM_HEIGHT);
  // Draws every second bin, 0 to 254, then drops to the lower right corner and closes the area.
  return `M0 255${range(0, 255, 2)
    .map((bin) => `L${bin} ${topOf(bin).toFixed(1)}`)
    .join('')}L255 255Z`;
}
