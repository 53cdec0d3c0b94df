/** The focused slider, and its value over the photo. */
import { bound, box, span } from '../page/elements.ts';
import { createState, update } from '../page/state.ts';
import { edit, slidersOfTab } from './editState.ts';
import { formatSliderValue, type PhoneSliderKey, SLIDER_LABELS } from './sliderTable.ts';

const HUD_MS = 1500;

/**
 * The key is never null, so the label and the value keep their text after the focus is gone.
 */
const hud = createState<{ key: PhoneSliderKey; isShown: boolean }>({ key: 'exposure', isShown: false });
let timer: ReturnType<typeof setTimeout> | undefined;

export function refreshPreviewHudValue(key: PhoneSliderKey): void {
  if (key !== edit.focusedKey) return;
  update(hud, { key, isShown: true });
  // Otherwise the timer of an earlier value would hide the newer one too soon.
  clearTimeout(timer);
  timer = setTimeout(() => update(hud, { isShown: false }), HUD_MS);
}

export function setFocusedSliderKey(focusedKey: PhoneSliderKey | null, { showsHud = true } = {}): void {
  // Has to come before the refresh, which ignores any slider but the focused one.
  update(edit, { focusedKey });
  if (focusedKey && showsHud) refreshPreviewHudValue(focusedKey);
}

export function cycleFocusedSlider(step: -1 | 1): void {
  const keys = slidersOfTab();
  const index = edit.focusedKey ? keys.indexOf(edit.focusedKey) : -1;
  // Without a focus in this tab, 1 starts at the first slider and -1 at the last. Stepping back
  // from index 0 gives -1, which `at` reads as the last, and stepping on from the last gives 0.
  const next = index < 0 ? Math.min(step, 0) : (index + step) % keys.length;
  setFocusedSliderKey(keys.at(next) ?? null);
}

/** The Auto tab shows no rows, so nothing is adjusted there. */
export const adjustableKey = () => (edit.tab === 'auto' ? null : edit.focusedKey);

export function createHud(): HTMLElement {
  const label = bound(span('muted'), () => ({ textContent: SLIDER_LABELS[hud.key] }));
  const value = bound(span(''), () => ({ textContent: formatSliderValue(hud.key, edit.params[hud.key]) }));
  // Hides at once when the focus moves without showing its value, not only when the time is up.
  return bound(box('', label, value), () => ({
    className: hud.isShown && hud.key === edit.focusedKey ? 'hud is-shown' : 'hud',
  }));
}
