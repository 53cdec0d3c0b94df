/*
 * Lays out the anchor, the field for its right time, the table of new times and the way back to
 * the original ones. Values and actions all come from the edit object, so the form keeps nothing
 * but a reference to the field. The table appears only for two or more targets, and reverting
 * needs at least one correction.
 */
import { useRef } from 'react';
import { useDateLanguage, useI18n } from '../../i18n/index.ts';
import { Button, TextField } from '../../ui/index.ts';
import { Anchor } from './Anchor.tsx';
import { NewTimes } from './NewTimes.tsx';
import styles from './TimeForm.module.css';
import type { TimeEditing } from './useTimeEdit.ts';

/** Hidden and inert while the feedback covers it. */
export function TimeForm({ edit }: { edit: TimeEditing }) {
  const { t } = useI18n();
  // Needed for the button beside the field, which opens the browser's own date picker.
  const field = useRef<HTMLInputElement>(null);
  const { targets, anchor = '' } = edit;
  // Also the field's key: another language mounts the field anew. The typed time survives this
  // because the edit object holds it.
  const dateLanguage = useDateLanguage();
  // A step of 1 lets the field take seconds, and the maximum keeps the year to four digits.
  return (
    <div className={styles.form} inert={edit.phase !== 'idle'}>
      <p className={styles.hint}>{t('time.description')}</p>
      <Anchor
        filePath={anchor}
        time={edit.anchorTime}
        isCorrected={edit.corrections.has(anchor)}
        count={targets.length}
        timedCount={edit.timedCount}
      />
      <div className={styles.newTime}>
        <TextField
          key={dateLanguage}
          lang={dateLanguage}
          ref={field}
          type="datetime-local"
          step={1}
          max="9999-12-31T23:59:59"
          label={t('time.newTime')}
          value={edit.typed}
          onChange={edit.setTyped}
          onEnter={() => edit.typed !== '' && edit.apply()}
          autoFocus
        />
        <Button onClick={() => field.current?.showPicker()}>{t('time.pick')}</Button>
      </div>
      {targets.length > 1 && <NewTimes filePaths={targets} timeOf={edit.timeOf} newTimeOf={edit.newTimeOf} />}
      <div className={styles.revert}>
        <p className={styles.hint}>{t('time.revertDescription')}</p>
        <Button disabled={edit.corrections.size === 0} onClick={edit.revert}>
          {t('time.revert')}
        </Button>
      </div>
      {edit.error && (
        <p role="alert" className={styles.error}>
          {edit.error}
        </p>
      )}
    </div>
  );
}
