import { useState } from 'react';
import { useI18n } from '../../i18n/index.ts';
import type { RatingFilter } from '../../state/index.ts';
import { tooltip } from '../../ui/index.ts';
import { FilterButton } from './FilterButton.tsx';
import styles from './RatingFilterBar.module.css';
import { ratingModeOf, withNextMode, withStars } from './ratingFilter.ts';

interface RatingFilterBarProps {
  current: RatingFilter | null;
  onChange: (filter: RatingFilter | null) => void;
}

export function RatingFilterBar({ current, onChange }: RatingFilterBarProps) {
  const { t } = useI18n();
  const [starUnderPointer, setStarUnderPointer] = useState<number>();
  const shownStars = starUnderPointer ?? current?.value ?? 0;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms.
    <div className={styles.rating} role="group" aria-label={t('sort.rating')} data-active={current !== null}>
      <FilterButton
        isActive={current !== null}
        onClick={() => onChange(withNextMode(current))}
        {...tooltip(t('filters.ratingCycle'))}
      >
        {ratingModeOf(current).symbol}
      </FilterButton>
      <span onPointerLeave={() => setStarUnderPointer(undefined)}>
        {[1, 2, 3, 4, 5].map((stars) => (
          <button
            key={stars}
            type="button"
            className={styles.star}
            aria-label={`${stars} ★`}
            aria-pressed={current?.value === stars}
            data-lit={stars <= shownStars}
            onPointerEnter={() => setStarUnderPointer(stars)}
            onClick={() => onChange(withStars(current, stars))}
          >
            {stars <= shownStars ? '★' : '☆'}
          </button>
        ))}
      </span>
    </div>
  );
}
