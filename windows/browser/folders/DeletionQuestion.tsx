/*
 * Turns one text into a dialog: the first line becomes the title, the rest the explanation.
 * Cancelling or closing calls only onClose, whereas confirming calls onClose and then onDelete.
 */
import { useI18n } from '../../i18n/index.ts';
import { Button, Dialog } from '../../ui/index.ts';
import styles from './DeletionQuestion.module.css';

interface DeletionQuestionProps {
  /** The question itself stands in the first line. */
  text: string;
  onDelete: () => void;
  onClose: () => void;
}

/** Asks before something goes for good. */
export function DeletionQuestion({ text, onDelete, onClose }: DeletionQuestionProps) {
  const { t } = useI18n();
  // "Delete?\n\n3 files" gives the title "Delete?" and, once the blank line is trimmed, the
  // explanation "3 files".
  const [question = '', ...explanation] = text.split('\n');
  const confirm = () => {
    // Closing comes first, so an error thrown by onDelete can't leave the dialog open.
    onClose();
    onDelete();
  };
  return (
    <Dialog
      title={question}
      closeLabel={t('common.close')}
      onClose={onClose}
      actions={
        <>
          <Button autoFocus onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button kind="danger" onClick={confirm}>
            {t('common.delete')}
          </Button>
        </>
      }
    >
      <p className={styles.explanation}>{explanation.join('\n').trim()}</p>
    </Dialog>
  );
}
