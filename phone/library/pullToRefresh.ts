import { delay } from 'es-toolkit';
import { messageOf } from '../../common/base/errors.ts';
import { box, span } from '../page/elements.ts';
import { showStatus } from '../page/status.ts';
import { library } from './libraryState.ts';
import { loadFiles } from './loadFiles.ts';

const TEXTS = { pulling: 'Pull to refresh', ready: 'Release to refresh', refreshing: 'Refreshing...' };
const HEIGHTS = { perPixelPulled: 0.55, ready: 54, most: 72, refreshing: 44 };

/** The strip that opens when the section is pulled down from its top. */
export function createPullStrip(section: HTMLElement): HTMLElement {
  const label = span('');
  const strip = box('pull-strip', span('spinner'), label);
  let phase: keyof typeof TEXTS = 'pulling';
  let startY: number | undefined;

  function show(next: typeof phase, height: number): void {
    phase = next;
    strip.dataset.phase = phase;
    strip.style.height = `${height}px`;
    strip.classList.toggle('is-held', startY !== undefined);
    label.textContent = TEXTS[phase];
  }

  async function runPullRefresh(): Promise<void> {
    show('refreshing', HEIGHTS.refreshing);
    await loadFiles().catch((error) => showStatus(messageOf(error), { isFailure: true, isPassing: true }));
    await delay(260);
    show('pulling', 0);
  }

  function begin({ touches, target }: TouchEvent): void {
    const isDragSelect = library.isSelecting && target instanceof Element && target.closest('.card');
    if (phase !== 'refreshing' && section.scrollTop <= 0 && !isDragSelect) startY = touches[0]?.clientY;
  }

  function pull(event: TouchEvent): void {
    if (startY === undefined || section.scrollTop > 0) return;
    const distance = Math.max(0, (event.touches[0]?.clientY ?? startY) - startY);
    if (distance > 6 && event.cancelable) event.preventDefault();
    const height = Math.min(HEIGHTS.most, distance * HEIGHTS.perPixelPulled);
    show(height >= HEIGHTS.ready ? 'ready' : 'pulling', height);
  }

  function release(): void {
    if (startY === undefined) return;
    startY = undefined;
    if (phase === 'ready') void runPullRefresh();
    else show('pulling', 0);
  }

  section.addEventListener('touchstart', begin, { passive: true });
  section.addEventListener('touchmove', pull, { passive: false });
  section.addEventListener('touchend', release);
  section.addEventListener('touchcancel', release);
  show('pulling', 0);
  return strip;
}
