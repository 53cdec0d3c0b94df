/*
 * Leads from a button to the tag search, by way of a notice unless the user has turned that off.
 * One state says which dialog is mounted, so the two are never open together. The filters are
 * cleared on entering the search and not when the notice opens, so cancelling the notice leaves
 * them as they were.
 */
import { Sparkles } from 'lucide-react';
import { useState } from 'react';
import { useI18n } from '../i18n/index.ts';
import { useAnswer, useFileStore } from '../state/index.ts';
import { IconButton } from '../ui/index.ts';
import { AIFilterNoticeDialog } from './AIFilterNoticeDialog.tsx';
import { AIModal } from './AIModal.tsx';

const AI_FILTER_NOTICE_STORAGE_KEY = 'ai-hide-filter-conditions-notice';

/** The filter bar's way to the tag search. That clears all other filters, so a notice comes first. */
export function AIFilterButton() {
  const { t } = useI18n();
  const [{ available, isHelperMissing }] = useAnswer(() => window.vexaAPI.aiCheckAvailability(), {
    available: false,
  });
  const [shown, setShown] = useState<'notice' | 'search' | null>(null);
  // The initial answer has no isHelperMissing, so with it the label is 'filters.aiRequiresTahoe'.
  const whyNot = isHelperMissing ? 'filters.aiHelperMissing' : 'filters.aiRequiresTahoe';

  const close = () => setShown(null);
  const openSearch = () => {
    useFileStore.getState().clearFilters();
    setShown('search');
  };
  const open = () => {
    // A key that was never stored gives null, which leads to the notice.
    if (localStorage.getItem(AI_FILTER_NOTICE_STORAGE_KEY) === 'true') openSearch();
    else setShown('notice');
  };
  const goOn = (dontShowAgain: boolean) => {
    // Stored only on continuing, and never set back here.
    if (dontShowAgain) localStorage.setItem(AI_FILTER_NOTICE_STORAGE_KEY, 'true');
    openSearch();
  };
  return (
    <>
      <IconButton
        icon={Sparkles}
        label={t(available ? 'filters.aiAssistant' : whyNot)}
        aria-haspopup="dialog"
        disabled={!available}
        onClick={open}
      />
      {shown === 'notice' && <AIFilterNoticeDialog onClose={close} onContinue={goOn} />}
      {shown === 'search' && <AIModal onClose={close} />}
    </>
  );
}
