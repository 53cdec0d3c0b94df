import type { ReactNode } from 'react';
import { Segments, TextField } from '../../ui/index.ts';
import styles from './controls.module.css';
import type { NumberKey } from './numberFields.ts';
import type { ExportChoices } from './useExportChoices.ts';

interface ChoiceProps<Value> {
  options: readonly (readonly [value: Value, label: string])[];
  value: Value;
  onChoose: (value: Value) => void;
  /** Two by two, for long labels. */
  isGrid?: boolean;
}

export function Choice<Value extends string>({ options, value, onChoose, isGrid }: ChoiceProps<Value>) {
  return (
    <div className={styles.choice} data-grid={isGrid}>
      <Segments>
        {options.map(([option, label]) => (
          <button key={option} type="button" aria-pressed={option === value} onClick={() => onChoose(option)}>
            {label}
          </button>
        ))}
      </Segments>
    </div>
  );
}

export function NumberField({
  choices,
  name,
  unit,
}: {
  choices: ExportChoices;
  name: NumberKey;
  unit: string;
}) {
  return (
    <div className={styles.number}>
      <TextField
        label={unit}
        isLabelHidden
        inputMode="decimal"
        value={choices.textOf(name)}
        onChange={(text) => choices.type(name, text)}
        onFocus={(event) => event.currentTarget.select()}
        onBlur={() => choices.commit(name)}
        onEnter={() => choices.commit(name)}
      />
      <span aria-hidden>{unit}</span>
    </div>
  );
}

export const Hint = ({ children }: { children: ReactNode }) => <p className={styles.hint}>{children}</p>;
