import { Info } from 'lucide-react';
import type { MouseEvent } from 'react';
import { showAlert } from '../../dialogs/index.ts';
import { IconButton, tooltip } from '../../ui/index.ts';
import styles from './ExifRow.module.css';

interface InfoHelpButtonProps {
  /** The explanation. */
  title: string;
  /** What it is about. */
  ariaLabel: string;
}

/** A small button that explains the value or control beside it. */
export function InfoHelpButton({ title, ariaLabel }: InfoHelpButtonProps) {
  return (
    <span className={styles.help}>
      <IconButton
        icon={Info}
        label={ariaLabel}
        {...tooltip(title)}
        onClick={(event) => showHelp(event, ariaLabel, title)}
      />
    </span>
  );
}

/** Shows an explanation. The click does nothing else. */
export function showHelp(click: MouseEvent, heading: string, text: string): void {
  click.preventDefault();
  click.stopPropagation();
  void showAlert({ text: () => `${heading}\n${text}` });
}
