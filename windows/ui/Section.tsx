import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { Icon } from './Icon.tsx';
import styles from './Section.module.css';

interface SectionProps {
  title: string;
  /** Whether it shows its content; the user may change it at any time. */
  isOpen?: boolean;
  onToggle?: (isOpen: boolean) => void;
  children: ReactNode;
}

/** A titled group of rows in a panel that can be folded away. */
export function Section({ title, isOpen = true, onToggle, children }: SectionProps) {
  return (
    <details
      className={styles.section}
      open={isOpen}
      onToggle={({ currentTarget: { open } }) => open !== isOpen && onToggle?.(open)}
    >
      <summary className={styles.title}>
        <Icon shape={ChevronRight} />
        {title}
      </summary>
      <div className={styles.content}>{children}</div>
    </details>
  );
}
