import { Check, type LucideIcon, TriangleAlert } from 'lucide-react';
import { Icon } from './Icon.tsx';
import styles from './TextWithSign.module.css';

const SIGNS: Readonly<Record<string, LucideIcon>> = { '✓': Check, '⚠': TriangleAlert };

/** Draws the sign that a text begins with as an icon, since each system has a character of another look for it. */
export function TextWithSign({ text }: { text: string }) {
  const shape = SIGNS[text.charAt(0)];
  if (!shape) return text;
  return (
    <span className={styles.text}>
      <Icon shape={shape} />
      <span>{text.slice(1).trimStart()}</span>
    </span>
  );
}
