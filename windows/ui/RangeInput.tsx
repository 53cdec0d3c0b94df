import styles from './RangeInput.module.css';
import { tooltip } from './tooltip.ts';

interface RangeInputProps {
  /** Its tooltip and its name for screen readers. */
  label: string;
  min: number;
  max: number;
  step?: number;
  value: number;
  onChange: (value: number) => void;
  disabled?: boolean;
}

/** A bare slider for a bar. For one with a label and a number, see `Slider`. */
export function RangeInput({ label, onChange, ...input }: RangeInputProps) {
  return (
    <input
      type="range"
      className={styles.range}
      aria-label={label}
      onChange={(event) => onChange(event.target.valueAsNumber)}
      {...tooltip(label)}
      {...input}
    />
  );
}
