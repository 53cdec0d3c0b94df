import { type MouseEvent, useState } from 'react';
import { useStore } from 'zustand';
import { dialogQueue, type QueuedDialog } from '../dialogs/index.ts';
import { useI18n } from '../i18n/index.ts';
import { Button, Dialog, TextField, TextWithSign } from '../ui/index.ts';
import { DialogFileList } from './DialogFileList.tsx';
import styles from './QueuedDialogs.module.css';

/** Shows the queued alerts, confirmations and prompts, one at a time. */
export function QueuedDialogs() {
  const [dialog] = useStore(dialogQueue);
  return dialog && <CurrentDialog key={dialog.id} dialog={dialog} />;
}

/** Ignores the second click of a double click, which was meant for the previous dialog. */
const onFirstClick =
  (answer: () => void) =>
  ({ detail }: MouseEvent) => {
    if (detail < 2) answer();
  };

/** Cancel has the focus when the action is irreversible, so that a stray Enter destroys nothing. */
function CurrentDialog({ dialog }: { dialog: QueuedDialog }) {
  const { t } = useI18n();
  const {
    text,
    files = [],
    note,
    field,
    action,
    cancelLabel = 'common.cancel',
    isIrreversible,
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
      actions={
        <>
          <Button onClick={onFirstClick(cancel)} autoFocus={!action || isIrreversible}>
            {t(action ? cancelLabel : 'common.close')}
          </Button>
          {action && (
            <Button
              kind={isIrreversible ? 'danger' : 'primary'}
              onClick={onFirstClick(confirm)}
              autoFocus={!isIrreversible && !field}
            >
              {t(action)}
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
