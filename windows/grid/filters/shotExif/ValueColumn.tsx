import { type KeyboardEvent, useId, useRef, useState } from 'react';
import { formatExposureTime } from '../../../../common/metadata/exposureTime.ts';
import { useI18n } from '../../../i18n/index.ts';
import type { ValueCount } from '../../../state/index.ts';
import { Button, tooltip, tooltipWhenCut } from '../../../ui/index.ts';
import { findValues } from '../values/findValues.ts';
import { indexAfterKey } from '../values/indexAfterKey.ts';
import { ValueOption } from '../values/ValueOption.tsx';
import { valueText } from '../values/valueText.ts';
import type { Axis } from './axes.ts';
import type { HeldKeys } from './choice.ts';
import styles from './ValueColumn.module.css';

interface ValueColumnProps {
  axis: Axis;
  label: string;
  values: readonly ValueCount[];
  chosen: readonly string[];
  onPress: (value: string, keys: HeldKeys) => void;
  onClear: () => void;
  onPointerOver: (isOver: boolean) => void;
}

/**
 * Arrow keys mark a value, and typing finds one. Space chooses it or takes it back; with Shift, it chooses all values
 * from the last chosen one on.
 */
export function ValueColumn({
  axis,
  label,
  values,
  chosen,
  onPress,
  onClear,
  onPointerOver,
}: ValueColumnProps) {
  const { t } = useI18n();
  const id = useId();
  const [markedIndex, setMarkedIndex] = useState(0);
  const typed = useTypedText();
  const options = values.map((value) => ({ ...value, text: formatValue(axis, value.value) }));
  const marked = options[Math.min(markedIndex, options.length - 1)];
  const fileCount = values.reduce((sum, { count }) => sum + count, 0);

  const pressKey = (event: KeyboardEvent) => {
    const { key, shiftKey, metaKey, ctrlKey } = event;
    if (metaKey || ctrlKey) return;
    const nextIndex = indexAfterKey(key, markedIndex, options.length);
    if (nextIndex !== undefined) setMarkedIndex(nextIndex);
    else if (key === ' ' && marked) onPress(marked.value, { shift: shiftKey, mod: true });
    else if (key.length === 1) {
      const [found] = findValues(options, typed(key));
      if (found) setMarkedIndex(options.indexOf(found));
    } else return;
    event.preventDefault();
  };

  return (
    <section
      className={styles.column}
      aria-label={label}
      onPointerEnter={() => onPointerOver(true)}
      onPointerLeave={() => onPointerOver(false)}
    >
      <header className={styles.header}>
        <h3 className={styles.title} {...tooltipWhenCut}>
          {label}
        </h3>
        <Button
          onClick={onClear}
          disabled={chosen.length === 0}
          {...tooltip(t('shotExif.clearAxis', { axis: label }))}
        >
          {t('common.clear')}
        </Button>
      </header>
      <button
        type="button"
        className={styles.all}
        aria-pressed={chosen.length === 0}
        onClick={onClear}
        {...tooltip(t('shotExif.matchAll'))}
      >
        <span>
          {t('common.all')} ({values.length})
        </span>
        <span className={styles.count}>{fileCount}</span>
      </button>
      {options.length === 0 && <p className={styles.none}>{t('shotExif.noValues')}</p>}
      <div
        className={styles.list}
        role="listbox"
        aria-label={label}
        aria-multiselectable
        aria-activedescendant={marked && `${id}${marked.value}`}
        tabIndex={0}
        onKeyDown={pressKey}
      >
        {options.map((option, index) => (
          <ValueOption
            key={option.value}
            id={`${id}${option.value}`}
            {...option}
            isChosen={chosen.includes(option.value)}
            isMarked={option === marked}
            onPress={({ shiftKey, metaKey, ctrlKey }) => {
              setMarkedIndex(index);
              onPress(option.value, { shift: shiftKey, mod: metaKey || ctrlKey });
            }}
          />
        ))}
      </div>
    </section>
  );
}

const PAUSE_MS = 800;

/** Puts letters together that are typed without a pause. */
function useTypedText(): (letter: string) => string {
  const typed = useRef({ text: '', at: 0 });
  return (letter) => {
    const now = performance.now();
    const isNew = now - typed.current.at > PAUSE_MS;
    typed.current = { text: isNew ? letter : typed.current.text + letter, at: now };
    return typed.current.text;
  };
}

/** A value with what it is measured in, where the camera left that out. */
export function formatValue(axis: Axis, value: string): string {
  const text = valueText(value);
  if (text !== value) return text;
  if (axis === 'iso') return `ISO ${value}`;
  return axis === 'exposureTime' ? formatExposureTime(value) : value;
}
