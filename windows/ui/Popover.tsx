import { type CSSProperties, type ReactNode, useState } from 'react';
import styles from './Popover.module.css';

interface PopoverProps {
  /** The button that opens it names this id as its `popoverTarget`. */
  id: string;
  label: string;
  width: number;
  /** Which edge it shares with its button. */
  align?: 'start' | 'end';
  side?: 'below' | 'above';
  children: ReactNode;
}

/** A small panel at the button that opens it. Escape, a press outside and the button itself close it. */
export function Popover({ id, label, width, align = 'start', side = 'below', children }: PopoverProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div
      id={id}
      popover="auto"
      role="dialog"
      aria-label={label}
      className={styles.popover}
      data-align={align}
      data-side={side}
      style={{ '--width': `${width}px` } as CSSProperties}
      onBeforeToggle={({ newState }) => newState === 'open' && setIsOpen(true)}
      // Unmount only after closing; otherwise the focus is lost instead of returning to the button.
      onToggle={({ newState }) => newState === 'closed' && setIsOpen(false)}
    >
      {isOpen && children}
    </div>
  );
}
