import { useEffect, useRef, useState } from 'react';
import { getFileStoreGeneration } from '../store/fileStore.ts';
import { hydrateStore } from './hydrateStore.ts';

/** Fills the window's store once. Answers whether that is done. When it fails, the drawing of the window does too. */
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
