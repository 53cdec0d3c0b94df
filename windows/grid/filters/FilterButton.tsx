import { ChevronDown } from 'lucide-react';
import type { ComponentProps } from 'react';
import { Icon } from '../../ui/index.ts';
import styles from './FilterButton.module.css';

interface FilterButtonProps extends ComponentProps<'button'> {
  /** Whether it filters now. */
  isActive: boolean;
  /** Its colour while it filters: that of the badge which the shown files have. */
  tone?: 'violet' | 'sky' | 'emerald' | 'amber';
}

export function FilterButton({ isActive, tone, ...button }: FilterButtonProps) {
  return (
    <button
      type="button"
      className={styles.filterButton}
      data-active={isActive}
      data-tone={tone}
      {...button}
    />
  );
}

/** How many values are chosen in the list that a button opens. With none, an arrow shows that there is a list. */
export function ChosenCount({ count }: { count: number }) {
  return <span className={styles.count}>{count > 0 ? count : <Icon shape={ChevronDown} />}</span>;
}
