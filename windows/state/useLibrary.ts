import { useEffect } from 'react';
import { followLibrary } from './events/followLibrary.ts';
import { followOtherWindows } from './events/followOtherWindows.ts';
import { useStoreHydration } from './startup/useStoreHydration.ts';
import { useFailureNotice } from './useFailureNotice.ts';

/**
 * Fills the window's store and keeps it in step with the library and the other windows. A window's root component
 * calls it first. Answers whether the library is there.
 */
export function useLibrary(): boolean {
  useFailureNotice();
  useEffect(followOtherWindows, []);
  useEffect(followLibrary, []);
  return useStoreHydration();
}
