/** Zoomed in, the canvas holds only what can be seen and a margin: its cost stays the same at any zoom. */
import { clampUnit } from '../../../common/base/numbers.ts';
import type { Rectangle } from '../../../common/base/rectangle.ts';
import type { Size } from '../../../common/base/size.ts';
import type { Point } from '../../../common/edit/matrix.ts';
import { panFromNormalizedCenter, resolvePreviewBackingSize } from '../../../common/edit/viewport.ts';

/** How far the canvas reaches beyond each side of the preview area, as a fraction of it. A pan within needs no draw. */
const MARGIN = 0.25;

export interface CanvasView {
  /** The size of the whole edited picture, in pixels of the source. */
  shown: Size;
  fit: Size;
  area: Size;
  pixelScale: number;
  zoom: number;
  center: Point;
}

export interface CanvasPlan {
  /** How many pixels the canvas would have if it held the whole picture. */
  whole: Size;
  /** The part of the picture that the canvas holds, in fractions. */
  region: Rectangle;
  /** Of the canvas's backing store. */
  size: Size;
}

/** The part of the picture in the preview area, in fractions. */
export function visiblePartOf({ fit, area, zoom, center }: CanvasView, margin: number): Rectangle {
  const span = (middle: number, areaLength: number, fitLength: number) => {
    const reach = ((0.5 + margin) * areaLength) / (fitLength * zoom);
    return [clampUnit(middle - reach), clampUnit(middle + reach)] as const;
  };
  const [left, right] = span(center.x, area.width, fit.width);
  const [top, bottom] = span(center.y, area.height, fit.height);
  return { x: left, y: top, w: right - left, h: bottom - top };
}

/** The region lies on whole pixels, so that 100 % stays sharp. `maxSide` is the GPU's limit. */
export function planCanvas(view: CanvasView, maxSide: number): CanvasPlan {
  const whole = resolvePreviewBackingSize({
    sourceWidth: view.shown.width,
    sourceHeight: view.shown.height,
    fitCssWidth: view.fit.width,
    fitCssHeight: view.fit.height,
    cssToPhysicalScale: view.pixelScale,
    zoom: view.zoom,
  });
  const { x, y, w, h } = visiblePartOf(view, MARGIN);
  const left = Math.floor(x * whole.width);
  const top = Math.floor(y * whole.height);
  const width = Math.max(1, Math.ceil((x + w) * whole.width) - left);
  const height = Math.max(1, Math.ceil((y + h) * whole.height) - top);
  const scale = Math.min(1, maxSide / Math.max(width, height));
  return {
    whole,
    region: {
      x: left / whole.width,
      y: top / whole.height,
      w: width / whole.width,
      h: height / whole.height,
    },
    size: { width: Math.ceil(width * scale), height: Math.ceil(height * scale) },
  };
}

/**
 * The upper left corner of the whole picture in the preview area, in layout pixels. It lies on a pixel of the display,
 * or each pixel of the canvas would be spread over four.
 */
export function placePicture({ fit, area, pixelScale, zoom, center }: CanvasView): Point {
  const pan = panFromNormalizedCenter(center, { fitW: fit.width, fitH: fit.height, zoom });
  const snap = (length: number) => Math.round(length * pixelScale) / pixelScale;
  return {
    x: snap((area.width - fit.width * zoom) / 2 + pan.x),
    y: snap((area.height - fit.height * zoom) / 2 + pan.y),
  };
}

/** Places the canvas over its part of the fitted picture. */
export function canvasStyle({ whole, region, size }: CanvasPlan, { fit, pixelScale, zoom }: CanvasView) {
  const along = (fitted: number, pixels: number) => {
    const shown = fitted * zoom * pixelScale;
    // The shown length is rarely a whole number of display pixels. A canvas less than a pixel off isn't stretched.
    return (Math.abs(shown - pixels) < 1 ? pixels : shown) / (zoom * pixelScale);
  };
  const width = along(fit.width, whole.width);
  const height = along(fit.height, whole.height);
  // The browser rounds layout sizes to display pixels. So the canvas gets its own size, and a transform scales it.
  const layout = { width: size.width / pixelScale, height: size.height / pixelScale };
  const [scaleX, scaleY] = [(region.w * width) / layout.width, (region.h * height) / layout.height];
  return {
    width: `${layout.width}px`,
    height: `${layout.height}px`,
    transform: `translate(${region.x * width}px, ${region.y * height}px) scale(${scaleX}, ${scaleY})`,
  };
}

/** Whether the canvas holds all that can be seen. */
export function coversView({ region }: CanvasPlan, view: CanvasView): boolean {
  const { x, y, w, h } = visiblePartOf(view, 0);
  const slack = 1e-9;
  return (
    region.x <= x + slack &&
    region.y <= y + slack &&
    region.x + region.w >= x + w - slack &&
    region.y + region.h >= y + h - slack
  );
}
