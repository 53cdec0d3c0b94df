/*
 * Puts the dialog around a time edit, whose phase decides what can be done. While idle, the form
 * can be used and applied. During a change the dialog is locked and feedback covers the form, and
 * after it the buttons offer to continue or to close. The form stays mounted through all phases,
 * so continuing doesn't build it anew.
 */
import { useEffect } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { Button, Dialog } from '../../ui/index.ts';
import { Feedback } from './Feedback.tsx';
import styles from './TimeEditModal.module.css';
import { TimeForm } from './TimeForm.tsx';
import { type TimeEditing, useTimeEdit } from './useTimeEdit.ts';

/**
 * Corrects the capture times of the selected files, in the library only. All of them are shifted by the anchor's error.
 */
export function TimeEditModal({ onClose }: { onClose: () => void }) {
  const { t } = useI18n();
  const edit = useTimeEdit();
  const { targets, phase } = edit;
  // A finished edit is neither busy nor idle: the dialog is unlocked again, but a click outside
  // still doesn't close it.
  const isBusy = phase === 'applying' || phase === 'reverting';
  const isIdle = phase === 'idle';

  // When the anchor leaves the library, as by the trash in the other window, the rest would all get the typed time.
  useEffect(
    () =>
      useFileStore.subscribe(({ filePathIndex: now }, { filePathIndex: before }) => {
        // Comparing the indexes first skips store changes that don't concern them. Any target that
        // leaves closes the dialog, but one that was not in the index before doesn't count as
        // leaving.
        if (now !== before && targets.some((path) => before.has(path) && !now.has(path))) onClose();
      }),
    [targets, onClose],
  );

  return (
    <Dialog
      title={t('time.title')}
      closeLabel={t('common.close')}
      onClose={onClose}
      closesOutside={isIdle}
      isLocked={isBusy}
      actions={
        isIdle || isBusy ? (
          <BeforeChange edit={edit} isBusy={isBusy} onClose={onClose} />
        ) : (
          <AfterChange onContinue={edit.continueEditing} onClose={onClose} />
        )
      }
    >
      <div className={styles.content}>
        <TimeForm edit={edit} />
        {!isIdle && <Feedback phase={phase} count={targets.length} />}
      </div>
    </Dialog>
  );
}

interface BeforeChangeProps {
  edit: TimeEditing;
  isBusy: boolean;
  onClose: () => void;
}

/**
 * Stays in place while the change is made, with its buttons disabled. Apply also waits until
 * loading has ended and a time is typed.
 */
function BeforeChange({ edit, isBusy, onClose }: BeforeChangeProps) {
  const { t } = useI18n();
  return (
    <>
      <span className={styles.count}>
        {edit.isLoading ? t('time.checking') : t('time.selected', { count: edit.targets.length })}
      </span>
      <Button disabled={isBusy} onClick={onClose}>
        {t('common.cancel')}
      </Button>
      <Button kind="primary" disabled={isBusy || edit.isLoading || edit.typed === ''} onClick={edit.apply}>
        {t('common.apply')}
      </Button>
    </>
  );
}

/**
 * These buttons are mounted only when the change is done, which is why autoFocus works here: the
 * focus moves to Close, and Enter ends the edit.
 */
function AfterChange({ onContinue, onClose }: { onContinue: () => void; onClose: () => void }) {
  const { t } = useI18n();
  return (
    <>
      <Button onClick={onContinue}>{t('time.continueEditing')}</Button>
      <Button kind="primary" onClick={onClose} autoFocus>
        {t('common.close')}
      </Button>
    </>
  );
}
