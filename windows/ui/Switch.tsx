import { Field } from './Field.tsx';
import styles from './Switch.module.css';

interface SwitchProps {
  label: string;
  isOn: boolean;
  onChange: (isOn: boolean) => void;
  disabled?: boolean;
}

/** A setting that is on or off and takes effect at once. */
export function Switch({ label, isOn, onChange, disabled }: SwitchProps) {
  return (
    <Field label={label}>
      <input
        type="checkbox"
        role="switch"
        className={styles.switch}
        checked={isOn}
        aria-checked={isOn}
        onChange={(event) => onChange(event.target.checked)}
        disabled={disabled}
      />
    </Field>
  );
}
