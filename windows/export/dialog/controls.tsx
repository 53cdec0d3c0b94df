/*
 * A text field for one numeric export setting, whose text lives in `ExportChoices`: each input is
 * filtered by `type`, and blur or Enter clamps the number through `commit`, after which the field
 * shows the stored value.
 */
import { TextField } from '../../ui/index.ts';
import styles from './controls.module.css';
import type { NumberKey } from './numberFields.ts';
import type { ExportChoices } from './useExportChoices.ts';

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
        isCleaned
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
