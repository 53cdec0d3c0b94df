import { type MouseEvent, useEffect, useRef, useState, type WheelEvent } from 'react';
import type { Point } from '../../../common/edit/matrix.ts';
import { isDrag, useSingleClick, wheelStep } from '../../ui/index.ts';
import { currentGeometry } from '../stillGeometry.ts';
import { runOnShownStill, viewerCommands } from '../viewerCommands.ts';
import { useViewerStore } from '../viewerStore.ts';
import { FIT, isZoomed, pictureBox, pointAt } from './zoom.ts';
import { applyPreviewZoom, currentView, zoomToPercent } from './zoomActions.ts';

const isOnControl = ({ target }: MouseEvent) =>
  target instanceof Element &&
  target.closest('a, button, input, label, select, textarea, [role="button"]') !== null;

/** What wheel, clicks and drags do on the image area. */
export function useZoomGestures() {
  const [drag, setDrag] = useState<{ pointer: Point; pan: Point }>();
  const hasMoved = useRef(false);
  const afterSingleClick = useSingleClick();
  useEffect(() => afterSingleClick.cancel, [afterSingleClick]);
  const endDrag = () => setDrag(undefined);

  const listeners = {
    onWheel(event: WheelEvent) {
      event.stopPropagation();
      const step = wheelStep(event);
      if (step !== 0) applyPreviewZoom(currentView().zoom * (step > 0 ? 0.9 : 1.1), { updatesDefault: true });
    },
    onMouseDown(event: MouseEvent) {
      const { zoom, pan } = currentView();
      hasMoved.current = false;
      if (!isZoomed(zoom) || event.button !== 0) return;
      event.preventDefault();
      setDrag({ pointer: { x: event.clientX, y: event.clientY }, pan });
    },
    onMouseMove({ clientX, clientY }: MouseEvent) {
      if (!drag) return;
      const moved = { x: clientX - drag.pointer.x, y: clientY - drag.pointer.y };
      hasMoved.current ||= isDrag(moved);
      useViewerStore.setState({ pan: { x: drag.pan.x + moved.x, y: drag.pan.y + moved.y }, isEased: false });
    },
    onMouseUp: endDrag,
    onMouseLeave: endDrag,
    onClick(event: MouseEvent) {
      if (isOnControl(event)) return;
      if (event.detail > 1) afterSingleClick.cancel();
      else if (!hasMoved.current) afterSingleClick(zoomToggle(event));
    },
    onDoubleClick(event: MouseEvent) {
      event.preventDefault();
      if (!isOnControl(event)) runOnShownStill(viewerCommands.close);
    },
  };
  return { isDragging: drag !== undefined, listeners };
}

/** What a click will do: go back to the fit, or to 100 % at the clicked point. */
function zoomToggle({ clientX, clientY, currentTarget }: MouseEvent): () => void {
  if (isZoomed(currentView().zoom)) return () => applyPreviewZoom(1);
  const { layout } = currentGeometry();
  const { left, top, width: w, height: h } = currentTarget.getBoundingClientRect();
  const pointer =
    layout && pointAt({ x: clientX - left, y: clientY - top }, pictureBox(FIT, layout, { w, h }));
  return () => zoomToPercent(100, pointer);
}
