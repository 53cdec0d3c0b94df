import { debounce } from 'es-toolkit';
import { createBatcher } from '../../../common/base/batcher.ts';

const SCROLL_END_MS = 150;
/** Long scrolling loses one frame to the reports this often. */
const MAX_HOLD_MS = 3_000;

/**
 * A batcher whose batches wait while the user scrolls. Filters and burst stacks go through the whole library for each
 * batch of metadata, which would cost several frames. Call `noteScrolling` at each scroll event.
 */
export function createScrollAwareBatcher<Item>(waitMs: number, onBatch: (batch: Item[]) => void) {
  let isScrolling = false;
  const held = createBatcher({ waitMs: MAX_HOLD_MS }, onBatch);
  const arriving = createBatcher<Item>({ waitMs }, (batch) => {
    for (const item of batch) held.add(item);
    if (!isScrolling) held.flush();
  });
  const endScrollingSoon = debounce(() => {
    isScrolling = false;
    held.flush();
  }, SCROLL_END_MS);

  return {
    add: arriving.add,
    flush() {
      arriving.flush();
      held.flush();
    },
    noteScrolling() {
      isScrolling = true;
      endScrollingSoon();
    },
  };
}
