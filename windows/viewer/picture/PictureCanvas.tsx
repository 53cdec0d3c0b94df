import { useLayoutEffect, useRef } from 'react';
import type { Rectangle } from '../../../common/base/rectangle.ts';
import type { PixelSize } from '../../../common/metadata/pixelSize.ts';
import { type ShownPicture, useViewerStore } from '../viewerStore.ts';
import { drawPicture } from './drawPicture.ts';

interface PictureCanvasProps {
  picture: ShownPicture;
  /** The size of the canvas, and where the whole picture lies on it, both in layout pixels. */
  size: PixelSize;
  box: Rectangle;
  /** A dense screen then gets a quarter of its pixels: nobody sees it, and all of them take longer than a frame. */
  isGliding?: boolean;
}

/** As much of a picture as is in view, in the screen's own pixels. */
export function PictureCanvas({ picture, size, box: { x, y, w, h }, isGliding }: PictureCanvasProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const ratio = useViewerStore(({ pixelRatio }) => (isGliding ? Math.min(pixelRatio, 1) : pixelRatio));
  const width = Math.round(size.w * ratio);
  const height = Math.round(size.h * ratio);

  useLayoutEffect(() => {
    const colorSpace = matchMedia('(color-gamut: p3)').matches ? 'display-p3' : 'srgb';
    // Drawn by the processor, which reads only what is in view. The graphics card would first be sent the whole picture.
    const context = canvas.current?.getContext('2d', { colorSpace, willReadFrequently: true });
    if (!context) return;
    // On whole pixels, or a picture at 100 % would be softer than it is.
    const snap = (length: number) => Math.round(length * ratio);
    context.clearRect(0, 0, width, height);
    drawPicture(context, picture, { x: snap(x), y: snap(y), w: snap(w), h: snap(h) });
  }, [picture, width, height, ratio, x, y, w, h]);

  return (
    <canvas
      ref={canvas}
      width={width}
      height={height}
      style={{ width: width / ratio, height: height / ratio }}
    />
  );
}
