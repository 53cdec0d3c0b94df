import { useEffect, useState } from 'react';
import { type FileStore, useFileStore } from '../../../state/index.ts';

const PAUSE_MS = 1000;

/** The store as it was within the last second: while files are being read, it changes all the time. */
export function useCalmStore(): FileStore {
  const [state, setState] = useState(useFileStore.getState);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const end = useFileStore.subscribe(() => {
      timer ??= setTimeout(() => {
        timer = undefined;
        setState(useFileStore.getState());
      }, PAUSE_MS);
    });
    return () => {
      end();
      clearTimeout(timer);
    };
  }, []);
  return state;
}
