import styles from './Choices.module.css';
import { Segments } from './Segments.tsx';

export interface ChoicesProps<Value> {
  options: readonly { value: Value; label: string; hint?: string }[];
  value: Value;
  onChoose: (value: Value) => void;
  /** Two by two, for long labels. */
  isGrid?: boolean;
}

/** A row of buttons, of which one is chosen. */
export function Choices<Value extends string | number>(props: ChoicesProps<Value>) {
  const { options, value, onChoose, isGrid } = props;
  return (
    <div className={styles.choices} data-grid={isGrid}>
      <Segments>
        {options.map((option) => (
          <button
            key={option.value}
            type="button"
            aria-pressed={option.value === value}
            onClick={() => onChoose(option.value)}
          >
            {option.label}
            {option.hint && <small>{option.hint}</small>}
          </button>
        ))}
      </Segments>
    </div>
  );
}
