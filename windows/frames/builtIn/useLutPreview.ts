import { useEffect, useState } from 'react';
import { applyLutToImageData, type CubeLut } from '../../../common/video/cubeLut.ts';
import { loadAndCacheLut } from '../../luts/index.ts';
import { inBackground } from '../../state/index.ts';

/** Small and seldom enough for grading each pixel in script. */
const PREVIEW_WIDTH = 640;
const REPAINT_MS = 66;

export interface LutPreview {
  isActive: boolean;
  /** There while the preview is active. */
  canvas: HTMLCanvasElement | null;
  setCanvas: (canvas: HTMLCanvasElement | null) => void;
}

/** Keeps a canvas painted with the video's picture, as the LUT colours it. */
export function useLutPreview(video: HTMLVideoElement | null, lutPath: string | undefined): LutPreview {
  const [canvas, setCanvas] = useState<HTMLCanvasElement | null>(null);
  const [loaded, setLoaded] = useState<{ lutPath: string; lut: CubeLut | null }>();
  const lut = loaded && loaded.lutPath === lutPath ? loaded.lut : null;

  useEffect(() => {
    if (!lutPath) return;
    let isWanted = true;
    inBackground(loadAndCacheLut(lutPath), (parsed) => isWanted && setLoaded({ lutPath, lut: parsed }));
    return () => {
      isWanted = false;
    };
  }, [lutPath]);

  useEffect(
    () => (video && canvas && lut ? keepPainting(video, canvas, lut) : undefined),
    [video, canvas, lut],
  );
  return { isActive: lut !== null, canvas, setCanvas };
}

/** Returns the function that stops it. */
function keepPainting(video: HTMLVideoElement, canvas: HTMLCanvasElement, lut: CubeLut): () => void {
  let paintedAt = Number.NEGATIVE_INFINITY;
  let request = requestAnimationFrame(function repaint(now) {
    request = requestAnimationFrame(repaint);
    if (now - paintedAt < REPAINT_MS || video.readyState < video.HAVE_CURRENT_DATA || !video.videoWidth)
      return;
    paintedAt = now;
    paint(video, canvas, lut);
  });
  return () => cancelAnimationFrame(request);
}

function paint(video: HTMLVideoElement, canvas: HTMLCanvasElement, lut: CubeLut): void {
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) return;
  canvas.width = PREVIEW_WIDTH;
  canvas.height = Math.round((PREVIEW_WIDTH * video.videoHeight) / video.videoWidth);
  context.drawImage(video, 0, 0, canvas.width, canvas.height);
  const pixels = context.getImageData(0, 0, canvas.width, canvas.height);
  applyLutToImageData(pixels, lut);
  context.putImageData(pixels, 0, 0);
}
