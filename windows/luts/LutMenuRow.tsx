import { ChevronLeft, ChevronRight, type LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { Icon } from '../ui/index.ts';
import styles from './LutMenu.module.css';

interface LutMenuRowProps extends ComponentProps<'button'> {
  icon?: LucideIcon;
  leads?: 'on' | 'back';
  /** Whether it is the global LUT, or the way to it. */
  isMarked?: boolean;
}

export function LutMenuRow({ icon, leads, isMarked, children, ...button }: LutMenuRowProps) {
  const first = leads === 'back' ? ChevronLeft : icon;
  return (
    <button type="button" className={styles.row} aria-current={isMarked} {...button}>
      {first && <Icon shape={first} />}
      <span>{children}</span>
      {leads === 'on' && <Icon shape={ChevronRight} />}
    </button>
  );
}
