import { Check } from 'lucide-react';
import { useI18n } from '../../i18n/index.ts';
import { ProgressRing } from '../../ui/index.ts';
import styles from './Feedback.module.css';
import type { Phase } from './useTimeEdit.ts';

interface FeedbackProps {
  phase: Exclude<Phase, 'idle'>;
  /** How many files are changed. */
  count: number;
}

/** Covers the form while its change is made, and says when it is done. */
export function Feedback({ phase, count }: FeedbackProps) {
  const { t } = useI18n();
  const title = t(`time.${phase}Title`);
  const isDone = phase === 'applied' || phase === 'reverted';
  return (
    <div className={styles.feedback} role="status">
      {isDone ? <Check size={32} aria-hidden /> : <ProgressRing label={title} />}
      <h3>{title}</h3>
      <p>{t(`time.${phase}Body`, { count })}</p>
    </div>
  );
}
