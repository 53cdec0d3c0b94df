import { useEffect, useState } from 'react';
import { shallow } from 'zustand/shallow';
import { type FileStore, useFileStore } from './store/fileStore.ts';

/** Of all time, while the store keeps changing. */
const SHARE = 0.02;

/**
 * Follows what takes long to find out in a large library: at once when the store has been at rest, and otherwise as
 * often as it can without being felt.
 */
export function useUnhurried<Value>(find: (state: FileStore) => Value): Value {
  const [found, setFound] = useState(() => find(useFileStore.getState()));

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let restsUntil = 0;
    const update = () => {
      const start = performance.now();
      const next = find(useFileStore.getState());
      const end = performance.now();
      restsUntil = end + (end - start) / SHARE;
      timer = undefined;
      setFound((known) => (shallow(known, next) ? known : next));
    };
    const updateInTime = () => {
      timer ??= setTimeout(update, restsUntil - performance.now());
    };
    updateInTime();
    const unsubscribe = useFileStore.subscribe(updateInTime);
    return () => {
      unsubscribe();
      clearTimeout(timer);
    };
  }, [find]);

  return found;
}
