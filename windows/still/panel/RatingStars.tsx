import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { tooltip } from '../../ui/index.ts';
import styles from './RatingStars.module.css';

/** The rating of a file. Clicking the current rating clears it. */
export function RatingStars({ filePath }: { filePath: string }) {
  const { t } = useI18n();
  const rating = useFileStore((state) => state.fileRatings.get(filePath) ?? 0);
  const setFileRating = useFileStore((state) => state.setFileRating);
  return (
    <div className={styles.stars}>
      {[1, 2, 3, 4, 5].map((stars) => (
        <button
          key={stars}
          type="button"
          className={styles.star}
          aria-label={`${stars} ★`}
          aria-pressed={stars <= rating}
          onClick={() => setFileRating([filePath], stars === rating ? 0 : stars)}
          {...tooltip(`${t('edit.info.rating')} ${stars}`)}
        >
          {stars <= rating ? '★' : '☆'}
        </button>
      ))}
    </div>
  );
}
