import { useEffect, useRef, useState } from 'react';
import { getFileStoreGeneration } from '../store/fileStore.ts';
import { hydrateStore } from './hydrateStore.ts';

/** Loads the library into the store once; returns whether that is done. A failure goes to the error boundary. */
export function useStoreHydration(): boolean {
  const generation = getFileStoreGeneration();
  const started = useRef(0);
  const [hydrated, setHydrated] = useState(0);

  useEffect(() => {
    if (started.current === generation) return;
    started.current = generation;
    // The load of an earlier store may end after that of this one.
    hydrateStore().then(
      () => setHydrated((newest) => Math.max(newest, generation)),
      (error) =>
        setHydrated(() => {
          throw error;
        }),
    );
  }, [generation]);

  return hydrated === generation;
}
