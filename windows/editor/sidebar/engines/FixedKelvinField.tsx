/*
 * Lets the user type a fixed colour temperature, shown only while the Nikon SDK is the engine. The
 * outer component reads the store and the inner one keeps the typed text, which reaches the edit
 * only when the field loses focus. Enter just blurs the field, so both ways share one commit.
 */
import { useRef, useState } from 'react';
import { FIXED_KELVIN, fixedKelvinOf } from '../../../../common/edit/editParams.ts';
import { useI18n } from '../../../i18n/index.ts';
import { TextField } from '../../../ui/index.ts';
import { commitParams } from '../../session/commit.ts';
import { useEditor } from '../../session/editorStore.ts';
import { engineOf, filePathOf } from '../../session/selectors.ts';
import panel from '../panel.module.css';

/** The white balance that the Nikon SDK develops with; empty for the camera's own. */
export function FixedKelvinField() {
  const isOffered = useEditor((state) => engineOf(state) === 'nikon-sdk');
  const path = useEditor(filePathOf);
  const kelvin = useEditor(({ edit }) => edit.params.fixedKelvin);
  // The key remounts the input when the stored value or the file changes, as on undo, because
  // useState reads its initial text only once.
  return isOffered && <KelvinInput key={`${kelvin} ${path}`} kelvin={kelvin} />;
}

function KelvinInput({ kelvin }: { kelvin: number }) {
  const { t } = useI18n();
  const field = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState(kelvin === 0 ? '' : String(kelvin));
  const commitTyped = () => {
    // Cleared text becomes 0, the stored value for no fixed temperature: with 5000 stored,
    // emptying the field commits 0.
    const fixedKelvin = Number(typed);
    const isValid = fixedKelvin === 0 || fixedKelvinOf({ fixedKelvin }) !== null;
    // A valid new value also zeroes temperature and tint; an invalid or unchanged one commits
    // nothing.
    if (isValid && fixedKelvin !== kelvin) commitParams({ fixedKelvin, temperature: 0, tint: 0 }, 'action');
  };
  return (
    <div className={panel.plain}>
      <TextField
        ref={field}
        label={t('edit.fixedKelvin')}
        type="number"
        min={FIXED_KELVIN.min}
        max={FIXED_KELVIN.max}
        step={FIXED_KELVIN.step}
        placeholder="AWB"
        value={typed}
        onChange={setTyped}
        onBlur={commitTyped}
        onEnter={() => field.current?.blur()}
      />
    </div>
  );
}
