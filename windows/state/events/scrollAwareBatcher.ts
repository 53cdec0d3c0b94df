import { debounce } from 'es-toolkit';
import { createBatcher } from '../../../common/base/batcher.ts';

const SCROLL_END_MS = 150;
/** While the user goes on scrolling, reports are taken this often, which costs a frame each time. */
const MAX_HOLD_MS = 3_000;

/**
 * A batcher whose batches wait while the user scrolls. Filters go through the whole library for each batch of
 * metadata, which would cost several frames. Call `noteScrolling` at each scroll event.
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
