/*
 * Warns before the tag search and asks whether to warn again. The tick lives in this component and
 * leaves it only through onContinue; closing or cancelling calls onClose without it, so the tick
 * is then lost. Nothing is stored here: that is up to the caller.
 */
import { useState } from 'react';
import { useI18n } from '../i18n/index.ts';
import { Button, Checkbox, Dialog } from '../ui/index.ts';
import styles from './AIModal.module.css';

interface AIFilterNoticeDialogProps {
  onClose: () => void;
  /**
   * Gets the state of the checkbox at the moment of the click.
   */
  onContinue: (dontShowAgain: boolean) => void;
}

export function AIFilterNoticeDialog({ onClose, onContinue }: AIFilterNoticeDialogProps) {
  const { t } = useI18n();
  const [dontShowAgain, setDontShowAgain] = useState(false);
  return (
    <Dialog
      title={t('app.aiFilter.title')}
      closeLabel={t('common.close')}
      onClose={onClose}
      closesOutside
      actions={
        <>
          <Button onClick={onClose}>{t('app.common.cancel')}</Button>
          <Button kind="primary" autoFocus onClick={() => onContinue(dontShowAgain)}>
            {t('app.common.continue')}
          </Button>
        </>
      }
    >
      <p className={styles.notice}>{t('app.aiFilter.description')}</p>
      <Checkbox label={t('app.common.dontShowAgain')} isChecked={dontShowAgain} onChange={setDontShowAgain} />
    </Dialog>
  );
}
