import field from './Field.module.css';
import { Field, type Labelled } from './Field.tsx';
import styles from './Select.module.css';

interface SelectProps<Value extends string> extends Labelled {
  value: Value;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
  disabled?: boolean;
}

export function Select<Value extends string>({
  label,
  isLabelHidden,
  value,
  options,
  onChange,
  disabled,
}: SelectProps<Value>) {
  const choose = (text: string) => {
    const chosen = options.find((option) => option.value === text);
    if (chosen) onChange(chosen.value);
  };
  return (
    <Field label={label} isLabelHidden={isLabelHidden}>
      <select
        className={`${field.box} ${styles.select}`}
        value={value}
        onChange={(event) => choose(event.target.value)}
        disabled={disabled}
      >
        <button type="button">
          <span className={styles.chosen}>{options.find((option) => option.value === value)?.label}</span>
        </button>
        {options.map((option) => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        ))}
      </select>
    </Field>
  );
}
