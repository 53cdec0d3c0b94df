import { clamp } from 'es-toolkit';
import type { Rectangle } from '../../../common/base/rectangle.ts';
import type { Point } from '../../../common/edit/matrix.ts';
import type { PixelSize } from '../../../common/metadata/pixelSize.ts';
import { fitBoxOf, type PreviewLayout } from '../picture/previewLayout.ts';

export interface View {
  /** How many times the fitted size the picture is shown at. */
  zoom: number;
  /** How far the picture's centre is from the area's, in layout pixels. */
  pan: Point;
}

const MAX_ZOOM = 20;

export const FIT: View = { zoom: 1, pan: { x: 0, y: 0 } };

export const isZoomed = (zoom: number) => zoom > 1.001;

/** The pan that brings a point, in fractions of the upright picture, to the centre. */
export const panCentring = ({ x, y }: Point, { contentW, contentH }: PreviewLayout, zoom: number): Point => ({
  x: (0.5 - x) * contentW * zoom,
  y: (0.5 - y) * contentH * zoom,
});

/** The view after zooming. Without a point to bring to the centre, the centre stays as it is. */
export function zoomedView(
  from: View,
  target: number,
  layout: PreviewLayout | undefined,
  centre?: Point,
): View {
  const zoom = Math.min(target, MAX_ZOOM);
  if (!isZoomed(zoom)) return FIT;
  if (centre && layout) return { zoom, pan: panCentring(centre, layout, zoom) };
  const growth = zoom / from.zoom;
  return { zoom, pan: { x: from.pan.x * growth, y: from.pan.y * growth } };
}

/** The percentage counts screen pixels for each pixel of the original. */
export const zoomForDisplayPercent = (percent: number, fitPercent: number | undefined) =>
  fitPercent ? percent / fitPercent : 1;

/** Where the whole picture lies in the area. */
export function pictureBox(
  { zoom, pan }: View,
  { contentW, contentH }: PreviewLayout,
  area: PixelSize,
): Rectangle {
  const w = contentW * zoom;
  const h = contentH * zoom;
  return { x: (area.w - w) / 2 + pan.x, y: (area.h - h) / 2 + pan.y, w, h };
}

/** The point of the picture, in its fractions, that is nearest to a place in the area. */
export const pointAt = (place: Point, box: Rectangle): Point => ({
  x: clamp((place.x - box.x) / box.w, 0, 1),
  y: clamp((place.y - box.y) / box.h, 0, 1),
});

/** What is in view, in fractions of the picture. */
export function visiblePart(
  { zoom, pan }: View,
  { contentW, contentH }: PreviewLayout,
  area: PixelSize,
): Rectangle {
  const box = fitBoxOf(area);
  const w = Math.min(1, box.w / (contentW * zoom));
  const h = Math.min(1, box.h / (contentH * zoom));
  const x = clamp(0.5 - pan.x / (contentW * zoom) - w / 2, 0, 1 - w);
  const y = clamp(0.5 - pan.y / (contentH * zoom) - h / 2, 0, 1 - h);
  return { x, y, w, h };
}

/** The percentage to show, and the range of its slider. */
export function zoomPercentages(zoom: number, fitPercent: number | undefined) {
  if (!fitPercent) return { percent: Math.round(zoom * 100), min: 10, max: 1000 };
  return {
    percent: Math.round(fitPercent * zoom),
    min: Math.max(1, Math.floor(Math.min(fitPercent, 100))),
    max: Math.max(400, Math.ceil(fitPercent * zoom)),
  };
}
