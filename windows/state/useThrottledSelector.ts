import { useEffect, useState } from 'react';
import { shallow } from 'zustand/shallow';
import { type FileStore, useFileStore } from './store/fileStore.ts';

/** The fraction of time that the selector may take while the store keeps changing. */
const MAX_TIME_FRACTION = 0.02;

/**
 * For slow selectors: updates at once after a quiet spell, and is otherwise throttled by how long the selector
 * takes.
 */
export function useThrottledSelector<Value>(selector: (state: FileStore) => Value): Value {
  const [value, setValue] = useState(() => selector(useFileStore.getState()));

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let nextUpdateAt = 0;
    const update = () => {
      const start = performance.now();
      const next = selector(useFileStore.getState());
      const end = performance.now();
      nextUpdateAt = end + (end - start) / MAX_TIME_FRACTION;
      timer = undefined;
      setValue((previous) => (shallow(previous, next) ? previous : next));
    };
    const scheduleUpdate = () => {
      timer ??= setTimeout(update, nextUpdateAt - performance.now());
    };
    scheduleUpdate();
    const unsubscribe = useFileStore.subscribe(scheduleUpdate);
    return () => {
      unsubscribe();
      clearTimeout(timer);
    };
  }, [selector]);

  return value;
}
