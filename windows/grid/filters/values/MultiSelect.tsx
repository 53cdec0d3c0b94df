/*
 * Draws a searchable list from which several values can be chosen. The search text and the marked
 * row live here, while the chosen values belong to the caller and change only through its
 * callbacks. Typing narrows the options and puts the mark back on the first row; keys pressed in
 * the input move the mark or toggle the marked value.
 */
import { X } from 'lucide-react';
import { type KeyboardEvent, useId, useState } from 'react';
import { useI18n } from '../../../i18n/index.ts';
import type { ValueCount } from '../../../state/index.ts';
import { IconButton } from '../../../ui/index.ts';
import { findValues } from './findValues.ts';
import { indexAfterKey } from './indexAfterKey.ts';
import styles from './MultiSelect.module.css';
import { ValueOption } from './ValueOption.tsx';
import { valueText } from './valueText.ts';

interface MultiSelectProps {
  label: string;
  options: readonly ValueCount[];
  selected: readonly string[];
  onToggle: (value: string) => void;
  onClear: () => void;
}

/**
 * A list of values with a search field, which gets the focus when the surrounding popover opens. Arrow keys mark a
 * value, Space and Enter choose it.
 */
export function MultiSelect({ label, options, selected, onToggle, onClear }: MultiSelectProps) {
  const { t } = useI18n();
  const id = useId();
  const [sought, setSought] = useState('');
  const [markedIndex, setMarkedIndex] = useState(0);
  // The search runs over the shown text, so files without a value are found by the word that the
  // list displays.
  const found = findValues(
    options.map((option) => ({ ...option, text: valueText(option.value) })),
    sought,
  );
  // A shorter list can leave the index behind: 5 among three rows marks row 2. With no rows the
  // index is -1, nothing is marked, and Enter does nothing.
  const marked = found[Math.min(markedIndex, found.length - 1)];

  const find = (text: string) => {
    setSought(text);
    setMarkedIndex(0);
  };
  const pressKey = (event: KeyboardEvent<HTMLInputElement>) => {
    // While an input method composes text, Enter and the arrows belong to it; otherwise confirming
    // a word would toggle a value.
    if (event.nativeEvent.isComposing) return;
    const nextIndex = indexAfterKey(event.key, markedIndex, found.length);
    if (nextIndex !== undefined) setMarkedIndex(nextIndex);
    else if (event.key !== ' ' && event.key !== 'Enter') return;
    else if (marked) {
      onToggle(marked.value);
      // With the search text selected, typing starts the next search.
      event.currentTarget.select();
    }
    // Keeps Space out of the search text and the caret in place on Home and End, even when no row
    // is marked.
    event.preventDefault();
  };

  return (
    <div className={styles.multiSelect}>
      <input
        ref={focusOnOpening}
        className={styles.find}
        role="combobox"
        aria-label={label}
        aria-expanded
        aria-controls={id}
        aria-activedescendant={marked && `${id}${marked.value}`}
        placeholder={label}
        spellCheck={false}
        value={sought}
        onChange={(event) => find(event.target.value)}
        onKeyDown={pressKey}
      />
      <div id={id} className={styles.list} role="listbox" aria-label={label} aria-multiselectable>
        {found.map((option) => (
          <ValueOption
            key={option.value}
            id={`${id}${option.value}`}
            {...option}
            isChosen={selected.includes(option.value)}
            isMarked={option === marked}
            onPress={() => onToggle(option.value)}
          />
        ))}
        {found.length === 0 && <p className={styles.none}>{t('shotExif.noValues')}</p>}
      </div>
      <IconButton
        icon={X}
        label={t('shotExif.clearAxis', { axis: label })}
        disabled={selected.length === 0}
        onClick={onClear}
      />
    </div>
  );
}

/** A popover focuses what has this attribute when it is shown, which is after its content was made. */
function focusOnOpening(input: HTMLInputElement | null): void {
  // React's own `autoFocus` focuses on mounting and leaves no attribute for the popover to find.
  input?.setAttribute('autofocus', '');
}
