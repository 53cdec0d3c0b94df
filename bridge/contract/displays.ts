import type { Size } from '../../common/base/size.ts';
import { request, signal } from './kinds.ts';

/** The display that shows most of the asking window. */
export interface DisplayMetrics {
  bounds: Size;
  size: Size;
  scaleFactor: number;
}

export const displays = {
  editmodeGetDisplayMetrics: request<[], DisplayMetrics | null>('editmode:get-display-metrics'),

  onDisplayMetricsChanged: signal('display-metrics-changed'),
};
