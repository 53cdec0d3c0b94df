import { isBlockingModalOpen } from '../commands/index.ts';
import { useFileStore } from '../state/index.ts';
import { WHEEL_PAUSE_MS, wheelStep } from '../ui/index.ts';

const STEP = 20;

/** With Command or Control held, the wheel makes thumbnails larger and smaller. Returns its cleanup. */
export function sizeThumbnailsByWheel(): () => void {
  let lastScrollAt = -Infinity;
  const turn = (event: WheelEvent) => {
    // On a trackpad, scrolling runs on after the fingers have left. Command is then pressed for a shortcut, not to size
    // thumbnails.
    const isScrolling = event.timeStamp - lastScrollAt <= WHEEL_PAUSE_MS;
    if (!(event.metaKey || event.ctrlKey) || isScrolling) {
      lastScrollAt = event.timeStamp;
      return;
    }
    if (isBlockingModalOpen()) return;
    event.preventDefault();
    const step = wheelStep(event);
    const { thumbSize, setThumbSize } = useFileStore.getState();
    if (step !== 0) setThumbSize(thumbSize - step * STEP);
  };
  window.addEventListener('wheel', turn, { passive: false });
  return () => window.removeEventListener('wheel', turn);
}
