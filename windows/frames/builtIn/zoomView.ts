import { clamp } from 'es-toolkit';
import type { Point } from '../../../common/edit/matrix.ts';

export const MAX_ZOOM = 8;
const WHEEL_STEP = 0.3;

/** The picture is moved by the pan, in pixels, and then scaled about its top left corner. */
export interface ZoomView {
  zoom: number;
  pan: Point;
}

export const WHOLE_PICTURE: ZoomView = { zoom: 1, pan: { x: 0, y: 0 } };

export const withZoom = ({ pan }: ZoomView, zoom: number): ZoomView =>
  zoom > 1 ? { zoom, pan } : WHOLE_PICTURE;

/** What is under the pointer stays there. */
export function afterWheel({ zoom, pan }: ZoomView, step: number, pointer: Point): ZoomView {
  // Rounded, so that zooming out by as many steps as in ends at exactly 1.
  const next = clamp(Math.round(10 * (zoom - step * WHEEL_STEP)) / 10, 1, MAX_ZOOM);
  const along = (axis: keyof Point) => pointer[axis] - ((pointer[axis] - pan[axis]) / zoom) * next;
  return next > 1 ? { zoom: next, pan: { x: along('x'), y: along('y') } } : WHOLE_PICTURE;
}
