/*
 * Shows which lens correction is in effect and turns clicks into changes of it. All that is
 * displayed derives from one decision: `lensPanelOf` makes labels and switch states of it, and a
 * click hands the same decision to a function whose result goes to `applyLensChange`. The panel
 * holds on to the last decision, so that it can stay in place, inert, while the store has none.
 */
import { useState } from 'react';
import {
  chooseLensSource,
  type LensDecision,
  type LensText,
  lensPanelOf,
  switchLensCorrection,
} from '../../../edit/index.ts';
import { useI18n } from '../../../i18n/index.ts';
import { Switch, tooltipWhenCut } from '../../../ui/index.ts';
import { applyLensChange } from '../../session/actions.ts';
import { useEditor } from '../../session/editorStore.ts';
import { Choice } from '../Choice.tsx';
import panel from '../panel.module.css';
import { StoredSection } from '../StoredSection.tsx';
import { LensPicker } from './LensPicker.tsx';
import styles from './lens.module.css';

/** Which lens correction is in effect: the camera's own data, or a lens of the database. */
export function LensPanel() {
  const current = useEditor((state) => state.lens);
  // The last still's panel keeps the place while the next one loads, or the column would jump at every step.
  const [decision, setDecision] = useState(current);
  // Setting state while rendering makes React start over with the new decision before the browser
  // paints, and the comparison stops it from looping. A missing decision leaves the old one
  // standing, and `inert` then keeps clicks from applying a change that was worked out for the
  // previous still.
  if (current && current !== decision) setDecision(current);
  return (
    decision?.isSupported && (
      <div inert={!current}>
        <LensControls decision={decision} />
      </div>
    )
  );
}

function LensControls({ decision }: { decision: LensDecision }) {
  const { t } = useI18n();
  const shown = lensPanelOf(decision);
  // A text is either a key to translate or finished wording.
  const textOf = (text: LensText) => ('key' in text ? t(text.key) : text.text);
  // The first item is also the index into `decision.offered`: a source that isn't offered stays
  // visible, but disabled.
  const sources = [
    ['embedded', t('edit.lens.include')],
    ['lensfun', 'Lensfun'],
  ] as const;
  // The first item picks the switch's state out of `shown`, and tells `switchLensCorrection` what
  // to switch.
  const corrections = [
    ['distortion', shown.geometryLabel],
    ['vignette', t('edit.lens.vignette')],
  ] as const;
  return (
    <StoredSection
      name="lensProfile"
      title="Lens Correction"
      hint={t('edit.lens.toggle')}
      status={<span {...tooltipWhenCut}>{textOf(shown.status)}</span>}
    >
      {decision.isStateUnknown && <p className={panel.warning}>{t('edit.lens.stateUnknown')}</p>}
      <div className={panel.buttons}>
        {sources.map(([source, label]) => (
          <Choice
            key={source}
            isChosen={source === shown.source}
            disabled={!decision.offered[source]}
            onClick={() => applyLensChange(chooseLensSource(decision, source))}
          >
            {label}
          </Choice>
        ))}
      </div>
      {shown.source === 'lensfun' && (
        <LensPicker
          decision={decision}
          label={textOf(shown.profileLabel)}
          selectedMakerKey={shown.selectedMakerKey}
        />
      )}
      <div>
        {corrections.map(([channel, label]) => (
          <div key={channel} className={styles.correction}>
            <Switch
              label={label}
              isOn={shown[channel].isOn}
              disabled={shown[channel].isDisabled}
              onChange={(isOn) => applyLensChange(switchLensCorrection(decision, channel, isOn))}
            />
            <span className={panel.help} aria-hidden>
              {shown[channel].isOn ? 'on' : 'off'}
            </span>
          </div>
        ))}
      </div>
    </StoredSection>
  );
}
