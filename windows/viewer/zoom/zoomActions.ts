import { debounce } from 'es-toolkit';
import type { Point } from '../../../common/edit/matrix.ts';
import { useFileStore } from '../../state/index.ts';
import { currentGeometry, type StillGeometry, useStillGeometry } from '../stillGeometry.ts';
import { useViewerStore, type ViewerState } from '../viewerStore.ts';
import { FIT, isZoomed, panCentring, type View, zoomedView, zoomForDisplayPercent } from './zoom.ts';

/** The focus point, for those who want every zoom to lead there. */
const focusToCentre = ({ afBox }: StillGeometry, centerOnAfPoint: boolean): Point | undefined =>
  centerOnAfPoint && afBox ? { x: afBox.nx, y: afBox.ny } : undefined;

function viewOf(
  { zoom, pan }: Pick<ViewerState, 'zoom' | 'pan'>,
  geometry: StillGeometry,
  centerOnAfPoint: boolean,
): View {
  if (pan) return { zoom, pan };
  const focus = focusToCentre(geometry, centerOnAfPoint);
  const { layout } = geometry;
  return { zoom, pan: focus && layout && isZoomed(zoom) ? panCentring(focus, layout, zoom) : FIT.pan };
}

export const currentView = () =>
  viewOf(useViewerStore.getState(), currentGeometry(), useFileStore.getState().centerOnAfPoint);

export function useView(): View {
  const zoom = useViewerStore((viewer) => viewer.zoom);
  const pan = useViewerStore((viewer) => viewer.pan);
  const centerOnAfPoint = useFileStore((store) => store.centerOnAfPoint);
  return viewOf({ zoom, pan }, useStillGeometry(), centerOnAfPoint);
}

const ZOOM_AT_REST_MS = 200;

/** Not called at each turn of the wheel: every card behind the viewer looks at every change of the window's store. */
const keepAsDefault = debounce(
  (percent: number) => useFileStore.getState().setInitialPreviewZoomPercent(percent),
  ZOOM_AT_REST_MS,
);

interface ZoomOptions {
  /** The point to bring to the centre, in fractions of the picture. The focus point may outrank it. */
  pointer?: Point;
  /**
   * Whether the percentage becomes the default for the next stills, if the user wants the default to follow the slider.
   */
  updatesDefault?: boolean;
}

export function applyPreviewZoom(target: number, { pointer, updatesDefault }: ZoomOptions = {}): void {
  const store = useFileStore.getState();
  const geometry = currentGeometry();
  const centre = focusToCentre(geometry, store.centerOnAfPoint) ?? pointer;
  const view = zoomedView(currentView(), target, geometry.layout, centre);
  useViewerStore.setState({ ...view, userZoom: view.zoom, isEased: true });
  if (updatesDefault && store.initialPreviewZoomMode === 'slider' && geometry.fitPercent)
    keepAsDefault(geometry.fitPercent * view.zoom);
}

export function zoomToPercent(percent: number, pointer?: Point): void {
  applyPreviewZoom(zoomForDisplayPercent(percent, currentGeometry().fitPercent), {
    pointer,
    updatesDefault: true,
  });
}

function resolveDefaultZoomTarget(): number {
  keepAsDefault.flush();
  const store = useFileStore.getState();
  if (store.initialPreviewZoomMode === 'fixed') return store.initialPreviewZoom;
  return zoomForDisplayPercent(store.initialPreviewZoomPercent, currentGeometry().fitPercent);
}

/** The next still opens with the default again. */
export function resetZoom(): void {
  applyPreviewZoom(resolveDefaultZoomTarget());
  useViewerStore.setState({ userZoom: undefined });
}

/** Gives a new picture the zoom of the one before, or the default. Waits until both picture and area are known. */
export function applyFirstZoom(): void {
  const { isFirstZoomPending, userZoom } = useViewerStore.getState();
  const { layout } = currentGeometry();
  if (!isFirstZoomPending || !layout) return;
  const { zoom } = zoomedView(FIT, userZoom ?? resolveDefaultZoomTarget(), layout);
  useViewerStore.setState({
    zoom,
    userZoom: zoom,
    pan: undefined,
    isEased: false,
    isFirstZoomPending: false,
  });
}
