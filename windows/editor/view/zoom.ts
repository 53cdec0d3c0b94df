/** What clicks, drags and the zoom slider make of the view. Percentages count display pixels for each source pixel. */
import { clamp, round } from 'es-toolkit';
import type { Rectangle } from '../../../common/base/rectangle.ts';
import { clampToSlider } from '../../../common/edit/editParams.ts';
import type { Point } from '../../../common/edit/matrix.ts';
import {
  clampNormalizedCenterForZoom,
  isFitZoomValue,
  normalizedCenterFromZoomAnchor,
  type ZoomAnchor,
} from '../../../common/edit/viewport.ts';

export interface View {
  /** 1 is fitted; a small picture at 100 % has less. */
  readonly zoom: number;
  /** The point of the picture, in its fractions, that lies in the middle of the view. */
  readonly center: Point;
}

export const FIT: View = { zoom: 1, center: { x: 0.5, y: 0.5 } };

const SNAP_PERCENTS = [50, 100, 200, 300, 400];
const SNAP_DISTANCE = 3;

export const canPan = (zoom: number) => zoom > 1.001;

export const viewAt = (zoom: number, center: Point): View => (isFitZoomValue(zoom) ? FIT : { zoom, center });

/** The view around another point, as far as it stays inside the picture. */
export const pannedView = ({ zoom }: View, center: Point): View =>
  viewAt(zoom, clampNormalizedCenterForZoom(center, { zoom }));

/** From any zoom back to the fit, and from there to a percentage, with the clicked point staying under the pointer. */
export function toggledView(
  view: View,
  percent: number,
  fitPercent: number | null,
  clicked: ZoomAnchor | null,
): View {
  if (!isFitZoomValue(view.zoom) || !fitPercent) return FIT;
  const zoom = percent / fitPercent;
  if (!canPan(zoom)) return viewAt(zoom, FIT.center);
  return clicked ? viewAt(zoom, normalizedCenterFromZoomAnchor(clicked, { fitW: 1, fitH: 1, zoom })) : view;
}

export function zoomSliderOf(zoom: number, fitPercent: number | null) {
  if (!fitPercent) return { min: 1, max: 400, value: 100 };
  const min = Math.max(1, Math.floor(Math.min(fitPercent, 100)));
  const max = Math.ceil(Math.max(400, fitPercent, fitPercent * zoom));
  return { min, max, value: clamp(Math.round(fitPercent * zoom), min, max) };
}

export const snapZoomPercent = (percent: number, min: number) =>
  SNAP_PERCENTS.find((snap) => snap >= min && Math.abs(percent - snap) <= SNAP_DISTANCE) ?? percent;

/** What the fitted frame shows of the picture, in its fractions. */
export function visiblePart({ zoom, center }: View): Rectangle {
  const side = Math.min(1, 1 / zoom);
  const from = (middle: number) => clamp(middle - side / 2, 0, 1 - side);
  return { x: from(center.x), y: from(center.y), w: side, h: side };
}

/** The straightening angle after a drag around the picture's middle, from one direction to another. */
export function draggedRotation(start: number, from: Point, to: Point): number {
  const swept = Math.atan2(from.x * to.y - from.y * to.x, from.x * to.x + from.y * to.y);
  return round(clampToSlider('rotation', start + (swept * 180) / Math.PI), 2);
}
