import { useEffect } from 'react';
import { plainReason, useI18n } from '../i18n/index.ts';
import { showToast } from '../ui/index.ts';
import { setFailureHandler } from './background.ts';
import { subscribeToLibraryEvents } from './events/libraryEvents.ts';
import { subscribeToOtherWindows } from './events/multiWindowSync.ts';
import { useStoreHydration } from './startup/useStoreHydration.ts';

/**
 * Fills the window's store and keeps it in step with the library and the other windows. A window's root component
 * calls it first. Answers whether the library is there.
 */
export function useLibrary(): boolean {
  useFailureNotice();
  useEffect(subscribeToOtherWindows, []);
  useEffect(subscribeToLibraryEvents, []);
  return useStoreHydration();
}

/** Shows what went wrong in the background as one message that stays until it is dismissed. */
function useFailureNotice(): void {
  const { t } = useI18n();
  useEffect(
    () =>
      setFailureHandler((failures) =>
        showToast({
          text: t('common.error', { error: failures.map(plainReason).join('\n') }),
          isError: true,
        }),
      ),
    [t],
  );
}
