/** How large the picture stands in the photo area, and which part of it shows. */
import { clamp } from 'es-toolkit';
import { clampUnit } from '../../common/base/numbers.ts';
import type { Point } from '../../common/edit/matrix.ts';
import { isFitZoomValue } from '../../common/edit/viewport.ts';
import { type AfBox, mapAfPointToDisplayBox } from '../../common/metadata/orientation.ts';
import type { PixelSize } from '../../common/metadata/pixelSize.ts';
import type { RemotePreviewSettings } from '../../common/remote/library.ts';
import { MAX_ZOOM, preferences } from '../page/preferences.ts';
import { isPreviewMode, screen } from '../page/screen.ts';
import { createState, update } from '../page/state.ts';
import { createPause } from '../page/taps.ts';
import { fileMeta } from './fileMeta.ts';
import { displaySize, picture } from './picture.ts';

/** The pan is in pixels of the screen, from the middle of the area. */
export interface Zoom {
  zoom: number;
  pan: Point;
}

export const FITTED: Zoom = { zoom: 1, pan: { x: 0, y: 0 } };

/** The handles of a crop need room for a finger beside the picture. */
const MARGIN = { usual: 4, cropping: 20 };

interface View {
  area: PixelSize;
  /** Null until a gesture changes it. */
  chosen: Zoom | null;
  /** How far a swipe has drawn the picture along. */
  swipeOffset: number;
  autoZoom: boolean;
  centerAf: boolean;
  defaultZoom: number;
}

export const view = createState<View>({
  area: { w: 0, h: 0 },
  chosen: null,
  swipeOffset: 0,
  autoZoom: preferences.autoZoom.read(),
  centerAf: preferences.centerAf.read() ?? false,
  defaultZoom: preferences.defaultZoom.read() ?? 2,
});

/** Keeps a pinch, a pan or a double tap from ending in a swipe. */
export const swipeGuard = createPause();

export const resetPreviewView = () => update(view, { chosen: null });

export function setZoomPreference(
  change: Partial<Pick<View, 'autoZoom' | 'centerAf' | 'defaultZoom'>>,
): void {
  update(view, { ...change, chosen: null });
  if (change.autoZoom !== undefined) preferences.autoZoom.write(change.autoZoom);
  if (change.centerAf !== undefined) preferences.centerAf.write(change.centerAf);
  if (change.defaultZoom !== undefined) preferences.defaultZoom.write(change.defaultZoom);
}

/** What was chosen on this phone wins. */
export function adoptDesktopZoomSettings(settings: RemotePreviewSettings): void {
  const isFixed = settings.initialPreviewZoomMode === 'fixed';
  const zoom = isFixed ? settings.initialPreviewZoom : settings.initialPreviewZoomPercent / 100;
  update(view, {
    centerAf: preferences.centerAf.read() ?? settings.centerOnAfPoint,
    defaultZoom: preferences.defaultZoom.read() ?? clamp(zoom, 1, MAX_ZOOM),
  });
}

/** Pixels of the screen for each of the picture's, before any zoom. */
export function fitScale(): number {
  const margin = 2 * (picture.cropFrame ? MARGIN.cropping : MARGIN.usual);
  const { w, h } = displaySize();
  return Math.max(0, Math.min((view.area.w - margin) / w, (view.area.h - margin) / h));
}

export function frameSize(): PixelSize {
  const { w, h } = displaySize();
  return { w: w * fitScale(), h: h * fitScale() };
}

export function shownAfBox(): AfBox | undefined {
  const afPoint = fileMeta.meta?.afPoint;
  if (!afPoint || !view.centerAf || !isPreviewMode()) return undefined;
  const box = mapAfPointToDisplayBox(afPoint, screen.file?.orientation ?? 1);
  return (
    box && { nx: clampUnit(box.nx), ny: clampUnit(box.ny), nw: clampUnit(box.nw), nh: clampUnit(box.nh) }
  );
}

function initialZoom(): Zoom {
  if (!isPreviewMode() || !view.autoZoom) return FITTED;
  const zoom = view.defaultZoom;
  const { nx = 0.5, ny = 0.5 } = shownAfBox() ?? {};
  const { w, h } = frameSize();
  return { zoom, pan: { x: (0.5 - nx) * w * zoom, y: (0.5 - ny) * h * zoom } };
}

export function currentZoom(): Zoom {
  const wanted = view.chosen ?? initialZoom();
  return isFitZoomValue(wanted.zoom) ? FITTED : wanted;
}

export const previewIsZoomed = () => currentZoom() !== FITTED;
