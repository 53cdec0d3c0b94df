import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { Icon } from './Icon.tsx';
import styles from './IconButton.module.css';
import { tooltip } from './tooltip.ts';

interface IconButtonProps extends ComponentProps<'button'> {
  icon: LucideIcon;
  /** What the button does: its tooltip and its name for screen readers. */
  label: string;
  /** The keys that do the same, as `Mod+Shift+B`; `Mod` is Command on macOS and Control elsewhere. */
  shortcut?: string;
  /** For a button that switches something: whether it is on. */
  isOn?: boolean;
}

export function IconButton({ icon, label, shortcut, isOn, ...button }: IconButtonProps) {
  return (
    <button
      type="button"
      className={styles.iconButton}
      aria-label={label}
      aria-pressed={isOn}
      {...tooltip(label, shortcut)}
      {...button}
    >
      <Icon shape={icon} />
    </button>
  );
}
