/*
 * Turns presses, clicks and double clicks on the preview area into view changes and rotation
 * edits. Where a press begins decides its drag: straightening beside the picture, otherwise
 * panning if it is zoomed in. `followDrag` feeds the movement to that drag, and `hasMoved` tells
 * the click events that follow whether the press was a drag. Clicks zoom through `toggleZoom`, a
 * single one by a callback that a double click can still cancel.
 */
import { type MouseEvent, type RefObject, useEffect, useRef, useState } from 'react';
import type { Point } from '../../../common/edit/matrix.ts';
import { zoomAnchorFromClientPoint } from '../../../common/edit/viewport.ts';
import { isDrag, isPrimaryPress, useSingleClick } from '../../ui/index.ts';
import { isBrushTakingInput } from '../brush/brushActions.ts';
import { commitParams } from '../session/commit.ts';
import { useEditor, watchEditor } from '../session/editorStore.ts';
import { endDrag, followDrag } from './followDrag.ts';
import { fitPercentOf, showView, viewOf, zoomTarget } from './viewport.ts';
import { canPan, draggedRotation, pannedView, toggledView } from './zoom.ts';

/**
 * In pixels. A drag that begins closer to the picture's middle doesn't straighten: a small move would be a large angle.
 */
const MIN_LEVER = 20;

/** What clicks and drags do on the preview area. `frame` is the element that has the picture's size and place. */
export function usePictureGestures(frame: RefObject<HTMLElement | null>) {
  const [isPanning, setIsPanning] = useState(false);
  const hasMoved = useRef(false);
  const afterSingleClick = useSingleClick();
  useEffect(() => {
    // A running drag holds the rotation or view it started from, so it must end with its still,
    // and so must a click that is still waiting.
    const endGestures = () => {
      afterSingleClick.cancel();
      endDrag();
    };
    return watchEditor(
      ({ still }) => [still],
      () => endGestures,
    );
  }, [afterSingleClick]);

  const toggleZoom = ({ clientX, clientY }: MouseEvent, percent: number) => {
    // Read when the zoom happens, not when the click came: a waiting single click may find the
    // crop tool open or the frame gone.
    const state = useEditor.getState();
    if (state.cropEnabled || !frame.current) return;
    const clicked = zoomAnchorFromClientPoint(clientX, clientY, frame.current.getBoundingClientRect());
    showView(toggledView(viewOf(state), percent, fitPercentOf(state), clicked));
  };

  const listeners = {
    onMouseDown(press: MouseEvent) {
      const picture = frame.current?.getBoundingClientRect();
      if (!isPrimaryPress(press) || !picture || isBrushTakingInput(useEditor.getState())) return;
      // At most one of the two is set, so a press never pans and straightens together.
      const straighten = straightenDrag(press, picture);
      const pan = straighten ? undefined : panDrag(picture);
      const move = (moved: Point) => {
        // Once true it stays true for the press, so dragging back to the start also turns the
        // picture back.
        hasMoved.current ||= isDrag(moved);
        // A click beside the picture must not edit it.
        if (hasMoved.current) straighten?.(moved);
        pan?.(moved);
      };
      hasMoved.current = false;
      followDrag(press, move, () => setIsPanning(false));
      // Must follow `followDrag`, which first ends a drag still running and so calls that drag's
      // `setIsPanning(false)`.
      setIsPanning(pan !== undefined);
    },
    onClick(click: MouseEvent) {
      if (click.detail > 1) afterSingleClick.cancel();
      else if (!hasMoved.current && !useEditor.getState().cropEnabled)
        afterSingleClick(() => toggleZoom(click, 100));
    },
    onDoubleClick(click: MouseEvent) {
      afterSingleClick.cancel();
      if (!hasMoved.current) toggleZoom(click, zoomTarget.read());
    },
  };
  return { isPanning, listeners };
}

type Drag = (moved: Point) => void;

/** Straightens the picture, for a press beside it. */
function straightenDrag({ clientX, clientY }: MouseEvent, picture: DOMRect): Drag | undefined {
  // The press seen from the picture's middle: at (700, 100) on a 600 by 400 picture at the origin
  // it is (400, -100).
  const from = {
    x: clientX - picture.left - picture.width / 2,
    y: clientY - picture.top - picture.height / 2,
  };
  const isBeside = picture.width > 0 && zoomAnchorFromClientPoint(clientX, clientY, picture) === null;
  if (!isBeside || Math.hypot(from.x, from.y) < MIN_LEVER) return undefined;
  // Fixed at the press. Each move brings the whole distance since then, so rounding doesn't add
  // up.
  const start = useEditor.getState().edit.params.rotation;
  return ({ x, y }) =>
    commitParams({ rotation: draggedRotation(start, from, { x: from.x + x, y: from.y + y }) });
}

/** Moves the view of a picture that is zoomed in. */
function panDrag({ width, height }: DOMRect): Drag | undefined {
  // The start view stays fixed too. Dragging 120 pixels right on a frame 2400 wide takes the
  // centre from 0.5 to 0.45.
  const start = viewOf(useEditor.getState());
  if (!canPan(start.zoom)) return undefined;
  return ({ x, y }) =>
    showView(pannedView(start, { x: start.center.x - x / width, y: start.center.y - y / height }));
}
