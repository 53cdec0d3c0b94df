import { noop } from 'es-toolkit';
import { useState } from 'react';
import { useStore } from 'zustand';
import { dialogQueue, type QueuedDialog } from '../dialogs/index.ts';
import { useI18n } from '../i18n/index.ts';
import { closingState } from '../state/index.ts';
import { Button, Dialog, ProgressRing, TextField, TextWithSign } from '../ui/index.ts';
import { DialogFileList } from './DialogFileList.tsx';
import styles from './QueuedDialogs.module.css';

/** Shows the queued alerts, confirmations and prompts, one at a time, and keeps input away while the window closes. */
export function QueuedDialogs() {
  const [dialog] = useStore(dialogQueue);
  const isSaving = useStore(closingState) === 'saving';
  if (dialog) return <CurrentDialog key={dialog.id} dialog={dialog} />;
  return isSaving && <SavingDialog />;
}

/** It can't be seen at first, since most saves are done at once. */
function SavingDialog() {
  const { t } = useI18n();
  const saving = t('common.saving');
  const badge = (
    <span className={styles.late}>
      <ProgressRing label={saving} />
    </span>
  );
  return <Dialog title={saving} badge={badge} closeLabel={t('common.close')} onClose={noop} isLocked />;
}

/** Cancel has the focus when the action is irreversible, so that a stray Enter destroys nothing. */
function CurrentDialog({ dialog }: { dialog: QueuedDialog }) {
  const { t } = useI18n();
  const {
    text,
    files = [],
    note,
    field,
    action,
    otherAction,
    cancelLabel = 'common.cancel',
    isIrreversible,
    closesOutside,
    answer,
  } = dialog;
  const [typed, setTyped] = useState(field?.text ?? '');
  const [title = '', ...lines] = text(t).split('\n');
  const explanation = lines.join('\n').trim();
  const confirm = () => answer(field ? typed : true);
  const cancel = () => answer(false);
  return (
    <Dialog
      title={title}
      closeLabel={t('common.close')}
      onClose={cancel}
      closesOutside={closesOutside}
      actions={
        <>
          <Button onClick={cancel} autoFocus={!action || (isIrreversible && !otherAction)}>
            {t(action ? cancelLabel : 'common.close')}
          </Button>
          {action && (
            <Button
              kind={isIrreversible ? 'danger' : 'primary'}
              onClick={confirm}
              autoFocus={!isIrreversible && !field && !otherAction}
            >
              {t(action)}
            </Button>
          )}
          {otherAction && (
            <Button kind="primary" onClick={() => answer('other')} autoFocus>
              {t(otherAction)}
            </Button>
          )}
        </>
      }
    >
      {(explanation || field || files.length > 0 || note) && (
        <div className={styles.content}>
          <p>
            <TextWithSign text={explanation} />
          </p>
          {field && (
            <TextField
              label={t(field.label)}
              value={typed}
              onChange={setTyped}
              onEnter={confirm}
              onFocus={(event) => event.currentTarget.select()}
              autoFocus
            />
          )}
          <DialogFileList files={files} />
          <p>{note?.(t)}</p>
        </div>
      )}
    </Dialog>
  );
}
