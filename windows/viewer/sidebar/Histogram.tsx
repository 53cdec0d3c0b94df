import { useEffect, useRef } from 'react';
import type { DecodedPicture } from '../picture/decodedPictures.ts';
import styles from './InfoSidebar.module.css';

const WIDTH = 232;
const HEIGHT = 80;
const SAMPLE_EDGE = 512;
const COLORS = ['#ff0000', '#00ff00', '#0000ff'];

/** Empty while the picture loads. */
export function Histogram({ picture }: { picture: DecodedPicture | undefined }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context) return;
    const draw = () => {
      context.reset();
      const smallest = picture?.levels.at(-1);
      if (smallest?.width) drawHistogram(context, countValues(sampleOf(smallest)));
    };
    // After the frame that shows the picture.
    const idle = requestIdleCallback(draw, { timeout: 100 });
    return () => cancelIdleCallback(idle);
  }, [picture]);
  return <canvas ref={canvas} className={styles.histogram} width={WIDTH} height={HEIGHT} />;
}

function sampleOf(picture: ImageBitmap): Uint8ClampedArray {
  const ratio = Math.min(1, SAMPLE_EDGE / Math.max(picture.width, picture.height));
  const width = Math.max(1, Math.round(picture.width * ratio));
  const height = Math.max(1, Math.round(picture.height * ratio));
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
  context?.drawImage(picture, 0, 0, width, height);
  return context?.getImageData(0, 0, width, height).data ?? new Uint8ClampedArray();
}

/** For red, green and blue, how many pixels have each value. */
function countValues(rgba: Uint8ClampedArray): Uint32Array[] {
  return COLORS.map((_, channel) => {
    const counts = new Uint32Array(256);
    for (let index = channel; index < rgba.length; index += 4) {
      const value = rgba[index] ?? 0;
      counts[value] = (counts[value] ?? 0) + 1;
    }
    return counts;
  });
}

function drawHistogram(context: CanvasRenderingContext2D, channels: readonly Uint32Array[]): void {
  const most = Math.max(1, ...channels.map((counts) => Math.max(...counts)));
  // Where channels overlap, their colours add up to yellow, cyan, magenta and white.
  context.globalCompositeOperation = 'lighter';
  for (const [channel, color] of COLORS.entries()) {
    context.beginPath();
    context.moveTo(0, HEIGHT);
    for (const [value, count] of channels[channel]?.entries() ?? [])
      context.lineTo((value / 255) * WIDTH, HEIGHT - (count / most) * HEIGHT);
    context.lineTo(WIDTH, HEIGHT);
    context.fillStyle = color;
    context.fill();
  }
}
