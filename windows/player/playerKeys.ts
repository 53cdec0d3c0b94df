// The keys of the player. The commands of the application's windows need its library, which this page has not.
import { keyNames } from '../../common/base/keyNames.ts';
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
/** These go on while they are held. */
const STEPS = ['ArrowLeft', 'ArrowRight', ',', '.'];

/**
 * The player's keys come before those of the focused control. Otherwise a clicked control would take Space and the
 * arrows.
 */
export function listenForKeys(): void {
  const onKeyDown = (event: KeyboardEvent) => {
    const { metaKey, ctrlKey, altKey } = event;
    if (metaKey || ctrlKey || altKey || document.querySelector('[role="menu"]')) return;
    const name = keyNames(event).find((name) => KEYS.has(name));
    if (name === undefined) return;
    event.preventDefault();
    if (!event.repeat || STEPS.includes(name)) KEYS.get(name)?.();
  };
  window.addEventListener('keydown', onKeyDown, { capture: true });
}
