// The keys of the player. The commands of the application's windows need its library, which this page has not.
import { RETURNED_KEYS } from '../../common/video/playerPage.ts';
import { step, toggleMuted, togglePlaying } from './playback.ts';
import { act } from './playerProcess.ts';

const KEYS = new Map<string, () => void>([
  ...RETURNED_KEYS.map((key) => [key, () => act({ action: 'key', key })] as const),
  ['K', togglePlaying],
  [',', () => step(-1)],
  ['.', () => step(1)],
  ['M', toggleMuted],
  ['Escape', () => act({ action: 'close' })],
]);

/** They come before the focused control, which a click must not turn Space and the arrows over to. */
export function listenForKeys(): void {
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, metaKey, ctrlKey, altKey } = event;
    if (metaKey || ctrlKey || altKey || document.querySelector('[role="menu"]')) return;
    const run = KEYS.get(key === ' ' ? 'Space' : key.length === 1 ? key.toUpperCase() : key);
    if (!run) return;
    event.preventDefault();
    run();
  };
  window.addEventListener('keydown', onKeyDown, { capture: true });
}
