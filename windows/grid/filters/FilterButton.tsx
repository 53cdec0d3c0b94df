import { ChevronDown } from 'lucide-react';
import type { ComponentProps } from 'react';
import { Icon } from '../../ui/index.ts';
import styles from './FilterButton.module.css';

interface FilterButtonProps extends ComponentProps<'button'> {
  /** Whether it filters now. */
  isActive: boolean;
  /** Colours it while it filters, as the badges of the files that it leaves. */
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

/** The mark of a button that opens a list. The number of what is chosen there takes its place. */
export function ChosenCount({ count }: { count: number }) {
  return <span className={styles.count}>{count > 0 ? count : <Icon shape={ChevronDown} />}</span>;
}
