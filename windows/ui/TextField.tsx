import type { ComponentProps, KeyboardEvent, WheelEvent } from 'react';
import field from './Field.module.css';
import { Field, type Labelled } from './Field.tsx';
import styles from './TextField.module.css';
import { useComposing } from './useComposing.ts';

interface TextFieldProps extends Labelled, Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  value: string;
  onChange: (text: string) => void;
  /** Enter, but not the one that ends the composing of Japanese, Chinese or Korean text. */
  onEnter?: () => void;
  /** Whether `onChange` takes characters out of the text. */
  isCleaned?: boolean;
  /** Follows the box. */
  unit?: string;
}

export function TextField(props: TextFieldProps) {
  const { label, isLabelHidden, value, onChange, onEnter, isCleaned, unit, ...input } = props;
  const composing = useComposing(value, onChange);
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
        {...(isCleaned ? composing : { value, onChange: (event) => onChange(event.target.value) })}
        onKeyDown={handleKey}
        onWheel={leaveNumber}
        spellCheck={false}
        {...input}
      />
      {unit}
    </Field>
  );
}
