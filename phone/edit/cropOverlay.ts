/*
 * Draws the crop frame over the photo and turns drags on it into crop changes. Each grip starts a
 * drag on pointer down, which remembers the crop and the angle at that moment and works out every
 * later position from them. The page's own copy changes with each move, while the desktop hears of
 * it at intervals and once more at the end. The frame on screen follows `edit.crop`, not the
 * pointer, so it shows what the limits have left of a drag.
 */
import './cropOverlay.css';
import { CROP_HANDLES, type CropHandle, frameRatioOf, insideFrame } from '../../common/edit/crop.ts';
import type { Point } from '../../common/edit/matrix.ts';
import { element, shownWhen } from '../page/elements.ts';
import { watch } from '../page/state.ts';
import { displaySize } from '../viewer/picture.ts';
import { frameSize, previewIsZoomed } from '../viewer/view.ts';
import { canCrop, changeCrop, cropCommandGuard } from './cropping.ts';
import { cropSizeOf } from './cropRecord.ts';
import { edit } from './editState.ts';
import { setFocusedSliderKey } from './focus.ts';
import { LIVE_INTERVAL_MS, sendLiveParams, sendRemoteControl } from './liveEdit.ts';
import { resizeCropRectFromDrag } from './resizeCrop.ts';
import { setSliderValue } from './sliders.ts';

/** A drag across the whole frame straightens by so much. */
const DEGREES_PER_FRAME = 30;

type Grip = CropHandle | 'move' | 'straighten';

const percent = (share: number) => `${100 * share}%`;

export function createCropOverlay(): HTMLElement {
  const handles = CROP_HANDLES.map(({ name, x, y }) => {
    const handle = gripElement(name, 'crop-handle', 'Resize crop');
    Object.assign(handle.style, { left: percent(x), top: percent(y), cursor: `${name}-resize` });
    return handle;
  });
  // The handles are children of the frame, which is a grip itself and moves the whole crop.
  const overlay = gripElement(
    'move',
    'crop-overlay',
    '',
    gripElement('straighten', 'crop-straighten', 'Straighten', '↻'),
    ...handles,
  );
  watch(
    () => edit.crop.cropRect,
    ({ x, y, w, h }) =>
      Object.assign(overlay.style, {
        left: percent(x),
        top: percent(y),
        width: percent(w),
        height: percent(h),
      }),
  );
  return shownWhen(canCrop, overlay);
}

function gripElement(
  grip: Grip,
  className: string,
  title: string,
  ...children: (Node | string)[]
): HTMLElement {
  const made = element('div', { className, title }, ...children);
  made.dataset.grip = grip;
  let drag: ReturnType<typeof beginDrag> | undefined;
  made.onpointerdown = (event) => {
    if (previewIsZoomed() || !event.isPrimary || event.button !== 0) return;
    // Without this, a press on a handle would bubble to the frame and start a move as well.
    event.stopPropagation();
    // With the capture, moves go on arriving here when the finger leaves a small handle, and its
    // loss ends the drag on release and on cancel alike.
    made.setPointerCapture(event.pointerId);
    drag = beginDrag(grip, event);
  };
  made.onpointermove = (event) => event.isPrimary && drag?.follow(event);
  made.onlostpointercapture = () => {
    drag?.end();
    drag = undefined;
  };
  return made;
}

function beginDrag(grip: Grip, down: PointerEvent) {
  // Offsets count from this start. Adding each one to the current crop instead would add up the
  // whole way again with every event.
  const [from, startAngle] = [edit.crop.cropRect, edit.params.rotation];
  let hasMoved = false;
  // Lets the first real move go out at once.
  let sentAt = -Infinity;
  setFocusedSliderKey(grip === 'straighten' ? 'rotation' : 'cropSize');
  cropCommandGuard.extend(900);

  /** `moved` is in fractions of the frame. */
  function apply(moved: Point): void {
    const { crop } = edit;
    if (grip === 'straighten') {
      // A drag to the right over half the frame adds 15 degrees.
      setSliderValue('rotation', startAngle + moved.x * DEGREES_PER_FRAME);
      changeCrop(crop);
    } else if (grip === 'move') {
      changeCrop({ ...crop, cropRect: insideFrame({ ...from, x: from.x + moved.x, y: from.y + moved.y }) });
    } else {
      changeCrop({
        ...crop,
        cropRect: resizeCropRectFromDrag(from, grip, moved, frameRatioOf(crop, displaySize())),
      });
      // Must follow `changeCrop`, since the size is read from the rectangle just stored in
      // `edit.crop`.
      setSliderValue('cropSize', cropSizeOf(edit.crop, displaySize()));
    }
  }

  function send(reason: string): void {
    sentAt = performance.now();
    // A move alters no slider, so it sends the crop record. The other grips set a slider value and
    // go the way of the sliders.
    if (grip === 'move') sendRemoteControl({ action: 'set-crop-state', crop: changeCrop(edit.crop), reason });
    else sendLiveParams(reason);
  }

  return {
    follow(event: PointerEvent): void {
      const [dx, dy] = [event.clientX - down.clientX, event.clientY - down.clientY];
      // Stays true once more than 2 pixels were passed, so that a drag can return to its start.
      hasMoved ||= Math.max(Math.abs(dx), Math.abs(dy)) > 2;
      cropCommandGuard.extend(800);
      if (!hasMoved || !canCrop()) return;
      apply({ x: dx / frameSize().w, y: dy / frameSize().h });
      if (performance.now() - sentAt >= LIVE_INTERVAL_MS) send('crop-drag');
    },
    end(): void {
      cropCommandGuard.extend(hasMoved ? 900 : 450);
      // The interval may have held back the last move, so the final state is sent regardless of
      // it.
      if (hasMoved && canCrop()) send('crop-drag-end');
    },
  };
}
