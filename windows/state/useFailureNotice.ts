import { useEffect } from 'react';
import { useI18n } from '../i18n/index.ts';
import { showToast } from '../ui/index.ts';
import { tellFailuresBy } from './background.ts';

/** Shows what went wrong in the background as one message that stays until it is dismissed. */
export function useFailureNotice(): void {
  const { t } = useI18n();
  useEffect(
    () =>
      tellFailuresBy((failures) =>
        showToast({ text: t('common.error', { error: failures.join('\n') }), isError: true }),
      ),
    [t],
  );
}
