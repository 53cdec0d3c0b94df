import { Check } from 'lucide-react';
import type { MouseEvent } from 'react';
import { NODATA_SENTINEL, type ValueCount } from '../../../state/index.ts';
import { Icon, tooltipWhenCut } from '../../../ui/index.ts';
import styles from './ValueOption.module.css';

interface ValueOptionProps extends ValueCount {
  id: string;
  text: string;
  isChosen: boolean;
  /** Whether the keys act on it. The list names it as its active descendant. */
  isMarked: boolean;
  onPress: (event: MouseEvent) => void;
}

/** A value in a list from which several are chosen, with the number of files that have it. */
export function ValueOption({ id, value, text, count, isChosen, isMarked, onPress }: ValueOptionProps) {
  return (
    // biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useKeyWithClickEvents: the list has the focus and the keys.
    <div
      id={id}
      role="option"
      aria-selected={isChosen}
      className={styles.option}
      data-marked={isMarked}
      data-missing={value === NODATA_SENTINEL}
      ref={isMarked ? keepInView : undefined}
      onClick={onPress}
    >
      <span className={styles.check}>{isChosen && <Icon shape={Check} />}</span>
      <span className={styles.text} {...tooltipWhenCut}>
        {text}
      </span>
      <span className={styles.count}>{count}</span>
    </div>
  );
}

function keepInView(option: HTMLElement | null): void {
  option?.scrollIntoView({ block: 'nearest' });
}
