/** Double tap, pinch, pan, scroll and swipe on the photo area. */
import { clamp } from 'es-toolkit';
import type { Point } from '../../common/edit/matrix.ts';
import { selectAdjacent } from '../page/navigation.ts';
import { MAX_ZOOM } from '../page/preferences.ts';
import { isPreviewMode } from '../page/screen.ts';
import { update } from '../page/state.ts';
import { createDoubleTap, distanceBetween, pointOf, RESTING_PIXELS } from '../page/taps.ts';
import { currentZoom, FITTED, previewIsZoomed, swipeGuard, view, type Zoom } from './view.ts';

const DOUBLE_TAP_ZOOM = 2.5;

interface Press {
  down: PointerEvent;
  from: Zoom;
  hasMoved: boolean;
}

interface Spread {
  distance: number;
  middle: Point;
}

export function listenForViewGestures(area: HTMLElement, frame: HTMLElement): void {
  const fingers = new Map<number, Point>();
  const doubleTap = createDoubleTap(330, 34, (event) => toggleZoom(pointOf(event), area));
  let press: Press | undefined;
  let pinch: (Spread & { from: Zoom }) | undefined;

  function begin(event: PointerEvent): void {
    if (event.button !== 0) return;
    if (event.isPrimary) fingers.clear();
    fingers.set(event.pointerId, pointOf(event));
    area.setPointerCapture(event.pointerId);
    update(view, { swipeOffset: 0 });
    const spread = spreadOf(fingers);
    press = spread ? undefined : { down: event, from: currentZoom(), hasMoved: false };
    if (spread && isPreviewMode() && isInside(frame, spread.middle))
      pinch = { ...spread, from: currentZoom() };
    if (spread || previewIsZoomed()) swipeGuard.extend(900);
  }

  function move(event: PointerEvent): void {
    if (!fingers.has(event.pointerId)) return;
    fingers.set(event.pointerId, pointOf(event));
    const spread = spreadOf(fingers);
    if (pinch && spread) followPinch(pinch, spread);
    else if (press) followPress(press, event);
  }

  function end(event: PointerEvent): void {
    if (!fingers.delete(event.pointerId)) return;
    const ended = press;
    if (pinch) swipeGuard.extend(600);
    pinch = undefined;
    press = undefined;
    update(view, { swipeOffset: 0 });
    if (!ended || event.type === 'pointercancel') return;
    if (ended.hasMoved) endDrag(ended, event);
    else if (isInside(frame, pointOf(event))) doubleTap.tap(event);
  }

  area.addEventListener('pointerdown', begin);
  area.addEventListener('pointermove', move);
  area.addEventListener('pointerup', end);
  area.addEventListener('pointercancel', end);
  area.ondblclick = (event) => {
    if (isInside(frame, pointOf(event))) doubleTap.doubleClick(event);
  };
  area.addEventListener('wheel', scroll, { passive: false });
}

function isInside(frame: HTMLElement, { x, y }: Point): boolean {
  const { left, right, top, bottom } = frame.getBoundingClientRect();
  return x >= left && x <= right && y >= top && y <= bottom;
}

function spreadOf(fingers: Map<number, Point>): Spread | undefined {
  const [a, b] = fingers.values();
  if (!a || !b) return undefined;
  return { distance: Math.max(1, distanceBetween(a, b)), middle: { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 } };
}

const panBy = ({ zoom, pan }: Zoom, x: number, y: number) =>
  update(view, { chosen: { zoom, pan: { x: pan.x + x, y: pan.y + y } } });

/** The tapped point stays under the finger. */
function toggleZoom(tapped: Point, area: HTMLElement): void {
  const { x, y, width, height } = area.getBoundingClientRect();
  const growth = DOUBLE_TAP_ZOOM - 1;
  const pan = { x: (x + width / 2 - tapped.x) * growth, y: (y + height / 2 - tapped.y) * growth };
  update(view, { chosen: previewIsZoomed() ? FITTED : { zoom: DOUBLE_TAP_ZOOM, pan } });
  swipeGuard.extend(700);
}

function followPinch({ from, ...start }: Spread & { from: Zoom }, { distance, middle }: Spread): void {
  const zoom = clamp((from.zoom * distance) / start.distance, 1, MAX_ZOOM);
  const pan = { x: (from.pan.x * zoom) / from.zoom, y: (from.pan.y * zoom) / from.zoom };
  panBy({ zoom, pan }, middle.x - start.middle.x, middle.y - start.middle.y);
  swipeGuard.extend(450);
}

const canSwipe = ({ pointerType }: PointerEvent) =>
  pointerType !== 'mouse' && isPreviewMode() && !swipeGuard.isOn();

function followPress(press: Press, event: PointerEvent): void {
  const [dx, dy] = [event.clientX - press.down.clientX, event.clientY - press.down.clientY];
  press.hasMoved ||= Math.hypot(dx, dy) > RESTING_PIXELS;
  if (press.from !== FITTED) {
    panBy(press.from, dx, dy);
    swipeGuard.extend(450);
  } else if (press.hasMoved && canSwipe(event)) {
    update(view, { swipeOffset: dx });
  }
}

function endDrag({ down, from }: Press, up: PointerEvent): void {
  const [dx, dy] = [up.clientX - down.clientX, up.clientY - down.clientY];
  const isSwipe = up.timeStamp - down.timeStamp <= 700 && Math.abs(dx) >= Math.max(56, 1.4 * Math.abs(dy));
  if (from === FITTED && isSwipe && canSwipe(up)) selectAdjacent(dx < 0 ? 1 : -1);
}

function scroll(event: WheelEvent): void {
  if (!isPreviewMode() || !previewIsZoomed()) return;
  event.preventDefault();
  panBy(currentZoom(), -event.deltaX, -event.deltaY);
}
