import { type MouseEvent, useState } from 'react';
import { useStore } from 'zustand';
import { useI18n } from '../i18n/index.ts';
import { type Message, messages } from '../messages/index.ts';
import { Button, Dialog, TextField } from '../ui/index.ts';
import styles from './MessageDialog.module.css';
import { NamedFiles } from './NamedFiles.tsx';

/** What the window asks and tells the user, one after the other. */
export function Messages() {
  const [message] = useStore(messages);
  return message && <MessageDialog key={message.id} message={message} />;
}

/** The second click of a double click was meant for the message before, and nobody has read this one yet. */
const onFirstClick =
  (answer: () => void) =>
  ({ detail }: MouseEvent) => {
    if (detail < 2) answer();
  };

/** Whoever presses Enter without reading loses nothing for good. */
function MessageDialog({ message }: { message: Message }) {
  const { t } = useI18n();
  const { text, files = [], note, field, action, refusal = 'common.cancel', isForGood, answer } = message;
  const [typed, setTyped] = useState(field?.text ?? '');
  const [title = '', ...lines] = text(t).split('\n');
  const explanation = lines.join('\n').trim();
  const agree = () => answer(field ? typed : true);
  const refuse = () => answer(false);
  return (
    <Dialog
      title={title}
      closeLabel={t('common.close')}
      onClose={refuse}
      actions={
        <>
          <Button onClick={onFirstClick(refuse)} autoFocus={!action || isForGood}>
            {t(action ? refusal : 'common.close')}
          </Button>
          {action && (
            <Button
              kind={isForGood ? 'danger' : 'primary'}
              onClick={onFirstClick(agree)}
              autoFocus={!isForGood && !field}
            >
              {t(action)}
            </Button>
          )}
        </>
      }
    >
      {(explanation || field || files.length > 0 || note) && (
        <div className={styles.content}>
          <p>{explanation}</p>
          {field && (
            <TextField
              label={t(field.label)}
              value={typed}
              onChange={setTyped}
              onEnter={agree}
              onFocus={(event) => event.currentTarget.select()}
              autoFocus
            />
          )}
          <NamedFiles files={files} />
          <p>{note?.(t)}</p>
        </div>
      )}
    </Dialog>
  );
}
