import type { ReactNode } from 'react';
import { Button, Checkbox } from '../../ui/index.ts';
import styles from './Dialogs.module.css';

interface KeyListProps<Key> {
  keys: readonly Key[];
  rowOf: (key: Key) => { label: string; value: string; isChecked: boolean };
  onChange: (keys: readonly Key[], isChecked: boolean) => void;
  /** The names of the buttons that tick all and none. */
  allLabel: string;
  noneLabel: string;
  heading?: ReactNode;
}

/** Adjustments to tick, in two columns. */
export function KeyList<Key extends string>(props: KeyListProps<Key>) {
  const { keys, rowOf, onChange } = props;
  return (
    <section>
      <div className={styles.listHeader}>
        <div>{props.heading}</div>
        <Button onClick={() => onChange(keys, true)}>{props.allLabel}</Button>
        <Button onClick={() => onChange(keys, false)}>{props.noneLabel}</Button>
      </div>
      <div className={styles.list}>
        {keys.map((key) => {
          const { value, ...checkbox } = rowOf(key);
          return (
            <div key={key} className={styles.row}>
              <Checkbox {...checkbox} onChange={(isChecked) => onChange([key], isChecked)} />
              <span>{value}</span>
            </div>
          );
        })}
      </div>
    </section>
  );
}
