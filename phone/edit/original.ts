/**
 * Shows the photo without its edit while a finger rests on it or a key is held. No values of the edit are sent for
 * this.
 */
import { END_SHOW_ORIGINAL, SHOW_ORIGINAL } from '../../common/remote/messages.ts';
import { isEditMode } from '../page/screen.ts';
import { distanceBetween, pointOf, RESTING_PIXELS } from '../page/taps.ts';
import { send } from '../server/socket.ts';
import { isCropping } from './editState.ts';
import { selectForEditing } from './liveEdit.ts';

const RESTING_MS = 600;
const CONTROL = { type: 'remote-control', action: 'set-params', params: {} } as const;

let isHeld = false;

/** "full" also leaves out crop and rotation. A message with any `crop`, even an empty one, asks for that. */
export function enterOriginalPreview(mode: 'tone' | 'full'): void {
  if (isHeld || isCropping()) return;
  // Pictures come only of the photo that is selected.
  if (!isEditMode()) selectForEditing();
  isHeld = send({ ...CONTROL, crop: mode === 'full' ? {} : undefined, reason: SHOW_ORIGINAL });
}

export function exitOriginalPreview(): void {
  if (isHeld) send({ ...CONTROL, reason: END_SHOW_ORIGINAL });
  isHeld = false;
}

export function listenForRestingFinger(area: HTMLElement): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let start = { x: 0, y: 0 };
  const release = () => {
    clearTimeout(timer);
    exitOriginalPreview();
  };
  area.addEventListener('pointerdown', (event) => {
    clearTimeout(timer);
    start = pointOf(event);
    if (event.pointerType === 'touch' && event.isPrimary)
      timer = setTimeout(enterOriginalPreview, RESTING_MS, 'tone');
  });
  area.addEventListener('pointermove', (event) => {
    if (distanceBetween(start, pointOf(event)) > RESTING_PIXELS) clearTimeout(timer);
  });
  area.addEventListener('pointerup', release);
  area.addEventListener('pointercancel', release);
  addEventListener('blur', release);
}
