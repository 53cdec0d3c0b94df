import { ChevronRight } from 'lucide-react';
import type { MouseEvent, ReactNode } from 'react';
import { Icon } from './Icon.tsx';
import styles from './Section.module.css';
import { tooltip } from './tooltip.ts';

interface SectionProps {
  title: string;
  /** Whether it shows its content. With `onToggle` its owner decides; without, this is only how it starts. */
  isOpen?: boolean;
  onToggle?: (isOpen: boolean) => void;
  /** The tooltip of the title's line. */
  hint?: string;
  /** Stands at the end of the title's line, also while the section is folded. */
  status?: ReactNode;
  children: ReactNode;
}

/** A titled group of rows in a panel that can be folded away. */
export function Section({ title, isOpen = true, onToggle, hint, status, children }: SectionProps) {
  const askOwner = (event: MouseEvent) => {
    event.preventDefault();
    onToggle?.(!isOpen);
  };
  return (
    <details className={styles.section} open={isOpen}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a summary is a button. */}
      <summary className={styles.title} onClick={onToggle && askOwner} {...(hint && tooltip(hint))}>
        <Icon shape={ChevronRight} />
        {title}
        {status && <span className={styles.status}>{status}</span>}
      </summary>
      <div className={styles.content}>{(isOpen || !onToggle) && children}</div>
    </details>
  );
}
