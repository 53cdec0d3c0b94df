import { isBlockingModalOpen } from '../commands/index.ts';
import { useFileStore } from '../state/index.ts';
import { wheelStep } from '../ui/index.ts';

const STEP = 20;

/** With Command or Control held, the wheel makes thumbnails larger and smaller. Returns its cleanup. */
export function sizeThumbnailsByWheel(): () => void {
  const turn = (event: WheelEvent) => {
    if (!(event.metaKey || event.ctrlKey) || isBlockingModalOpen()) return;
    event.preventDefault();
    const step = wheelStep(event);
    const { thumbSize, setThumbSize } = useFileStore.getState();
    if (step !== 0) setThumbSize(thumbSize - step * STEP);
  };
  window.addEventListener('wheel', turn, { passive: false });
  return () => window.removeEventListener('wheel', turn);
}
