/** The arithmetic of zooming and panning a picture that is fitted into a view. */
import { clamp } from 'es-toolkit';
import type { Size } from '../base/size.ts';
import type { Point } from './matrix.ts';

/** The fitted picture's size in layout pixels, and the zoom: 1 is fitted. */
interface ZoomBasis {
  fitW: number;
  fitH: number;
  zoom: number;
}

/** A point of the picture (0 to 1), and its distance from the middle of the view in fitted widths and heights. */
export interface ZoomAnchor {
  imageX: number;
  imageY: number;
  screenXRatio: number;
  screenYRatio: number;
}

export const isFitZoomValue = (zoom: number) => Math.abs(zoom - 1) <= 0.01;

/**
 * A centre is the point of the picture (0 to 1) in the middle of the view. A clamped centre shows nothing beyond an
 * edge of the picture.
 */
export function clampNormalizedCenterForZoom({ x, y }: Point, { zoom }: Pick<ZoomBasis, 'zoom'>): Point {
  const half = zoom <= 1.001 ? 0.5 : 0.5 / zoom;
  return { x: clamp(x, half, 1 - half), y: clamp(y, half, 1 - half) };
}

/** A pan is how far the middle of the picture lies from that of the view, in layout pixels. */
function normalizedCenterFromPan(pan: Point, { fitW, fitH, zoom }: ZoomBasis): Point {
  const along = (offset: number, length: number) => (length > 0 ? 0.5 - offset / length : 0.5);
  return { x: along(pan.x, fitW * zoom), y: along(pan.y, fitH * zoom) };
}

export function panFromNormalizedCenter({ x, y }: Point, { fitW, fitH, zoom }: ZoomBasis): Point {
  return { x: (0.5 - x) * fitW * zoom, y: (0.5 - y) * fitH * zoom };
}

/** Null for a pointer outside the picture's rectangle. */
export function zoomAnchorFromClientPoint(
  x: number,
  y: number,
  picture: Size & { left: number; top: number },
): ZoomAnchor | null {
  if (picture.width <= 0 || picture.height <= 0) return null;
  const imageX = (x - picture.left) / picture.width;
  const imageY = (y - picture.top) / picture.height;
  if (imageX < 0 || imageX > 1 || imageY < 0 || imageY > 1) return null;
  return { imageX, imageY, screenXRatio: imageX - 0.5, screenYRatio: imageY - 0.5 };
}

/** The pan that keeps the anchored point under the pointer. */
function panFromZoomAnchorUnclamped(anchor: ZoomAnchor, basis: ZoomBasis): Point {
  const centred = panFromNormalizedCenter({ x: anchor.imageX, y: anchor.imageY }, basis);
  return { x: centred.x + anchor.screenXRatio * basis.fitW, y: centred.y + anchor.screenYRatio * basis.fitH };
}

/** The centre is not clamped: the view may reach beyond the picture. */
export function normalizedCenterFromZoomAnchor(anchor: ZoomAnchor, basis: ZoomBasis): Point {
  return normalizedCenterFromPan(panFromZoomAnchorUnclamped(anchor, basis), basis);
}

/** Device pixels per layout pixel. Many displays report their size in layout pixels, so a ratio near 1 says nothing. */
export function resolveCssToPhysicalPixelScale(
  display: { size: Size; bounds: Size } | null,
  devicePixelRatio: number,
): number {
  const ratios = display
    ? [display.size.width / display.bounds.width, display.size.height / display.bounds.height]
    : [];
  const ratio = Math.min(...ratios.filter((each) => each > 0));
  if (Number.isFinite(ratio) && ratio > 1.05) return ratio;
  return devicePixelRatio > 0 ? devicePixelRatio : 1;
}

interface BackingSizeRequest {
  /** The source pixels that are shown: after quarter turns and crop. */
  sourceWidth: number;
  sourceHeight: number;
  fitCssWidth: number;
  fitCssHeight: number;
  cssToPhysicalScale: number;
  zoom: number;
  /** The widest canvas that the GPU takes; no limit when missing. */
  maxWidth?: number;
  maxHeight?: number;
}

/** The pixels of the canvas: as many as the display shows, but no more than the source has or the GPU takes. */
export function resolvePreviewBackingSize(request: BackingSizeRequest): Size {
  const sane = (value: number) => (Number.isFinite(value) ? Math.max(1, value) : 1);
  const limit = (value = Infinity) => (value === Infinity ? value : sane(value));
  const [width, height] = [sane(request.fitCssWidth), sane(request.fitCssHeight)];
  const scale = Math.min(
    sane(request.cssToPhysicalScale) * sane(request.zoom),
    Math.min(sane(request.sourceWidth), limit(request.maxWidth)) / width,
    Math.min(sane(request.sourceHeight), limit(request.maxHeight)) / height,
  );
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}
