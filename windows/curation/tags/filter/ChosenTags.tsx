import type { CustomTag } from '../../../../common/library/customTags.ts';
import { useI18n } from '../../../i18n/index.ts';
import styles from './ChosenTags.module.css';
import { countChosen, type TagChoice, withTagToggled, withUntaggedToggled } from './tagChoice.ts';

interface ChosenTagsProps {
  tags: readonly CustomTag[];
  choice: TagChoice;
  onChoose: (choice: TagChoice) => void;
  onClear: () => void;
}

/** The chosen tags, in the order in which they were chosen. A press on a tag takes it out of the choice. */
export function ChosenTags({ tags, choice, onChoose, onClear }: ChosenTagsProps) {
  const { t } = useI18n();
  if (countChosen(choice) === 0) return <div className={styles.chosen} />;
  const chosen = choice.customTagIds.flatMap((tagId) => tags.find(({ id }) => id === tagId) ?? []);
  return (
    <div className={styles.chosen}>
      <span>{t('customTags.selected')}</span>
      {choice.customTagUntagged && (
        <button type="button" className={styles.choice} onClick={() => onChoose(withUntaggedToggled(choice))}>
          {t('customTags.noTags')} x
        </button>
      )}
      {chosen.map(({ id, code, description }) => (
        <button
          key={id}
          type="button"
          className={styles.choice}
          onClick={() => onChoose(withTagToggled(choice, id))}
        >
          {[code, description].filter(Boolean).join(' / ')} x
        </button>
      ))}
      <button type="button" className={styles.clear} onClick={onClear}>
        {t('common.clear')}
      </button>
    </div>
  );
}
