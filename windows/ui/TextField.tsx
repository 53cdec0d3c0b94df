import type { ComponentProps, KeyboardEvent, WheelEvent } from 'react';
import field from './Field.module.css';
import { Field, type Labelled } from './Field.tsx';
import styles from './TextField.module.css';

interface TextFieldProps extends Labelled, Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  value: string;
  onChange: (text: string) => void;
  /** Enter, but not the one that ends the composing of Japanese, Chinese or Korean text. */
  onEnter?: () => void;
  /** Follows the box. */
  unit?: string;
}

export function TextField({ label, isLabelHidden, onChange, onEnter, unit, ...input }: TextFieldProps) {
  const handleKey = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key === 'Enter' && !event.nativeEvent.isComposing) onEnter?.();
  };
  // Whoever scrolls the page from a number that has the focus would change the number instead.
  const leaveNumber = ({ currentTarget }: WheelEvent<HTMLInputElement>) => {
    if (currentTarget.type === 'number') currentTarget.blur();
  };
  return (
    <Field label={label} isLabelHidden={isLabelHidden}>
      <input
        className={`${field.box} ${styles.text}`}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={handleKey}
        onWheel={leaveNumber}
        spellCheck={false}
        {...input}
      />
      {unit}
    </Field>
  );
}
