import { useI18n } from '../../i18n/index.ts';
import { Button, Dialog } from '../../ui/index.ts';
import type { Message } from './messages.ts';
import { NamedFiles } from './NamedFiles.tsx';
import styles from './TrashMessage.module.css';

/** A question or a notice. Whoever presses Enter without reading loses nothing for good. */
export function TrashMessage({ message }: { message: Message }) {
  const { t } = useI18n();
  const { text, files = [], note, action, isForGood, answer } = message;
  const [title = '', ...explanation] = text(t).split('\n');
  const close = () => answer(false);
  return (
    <Dialog
      title={title}
      closeLabel={t('common.close')}
      onClose={close}
      actions={
        <>
          <Button onClick={close} autoFocus={!action || isForGood}>
            {t(action ? 'common.cancel' : 'common.close')}
          </Button>
          {action && (
            <Button
              kind={isForGood ? 'danger' : 'primary'}
              onClick={() => answer(true)}
              autoFocus={!isForGood}
            >
              {t(action)}
            </Button>
          )}
        </>
      }
    >
      <div className={styles.content}>
        <p>{explanation.join('\n').trim()}</p>
        <NamedFiles files={files} />
        <p>{note?.(t)}</p>
      </div>
    </Dialog>
  );
}
