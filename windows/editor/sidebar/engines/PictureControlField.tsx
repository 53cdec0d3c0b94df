/*
 * Provides the two controls for a look: a button that opens the picker, and a slider for the
 * look's strength. Neither stores a look; they show the one passed in and report partial changes
 * to the parent, which merges them. Only whether the picker is open is kept here. A null strength
 * means the look's usual one, so choosing another look or resetting the slider writes null and not
 * a number.
 */
import { useState } from 'react';
import {
  defaultPcApplyLevelFor,
  getPictureControlOptionLabel,
  getShotPictureControlLabel,
  PICTURE_CONTROLS,
} from '../../../../common/edit/looks.ts';
import { useI18n } from '../../../i18n/index.ts';
import { Button, Slider, tooltip } from '../../../ui/index.ts';
import { useEditor } from '../../session/editorStore.ts';
import panel from '../panel.module.css';
import styles from './engines.module.css';
import { PictureControlPicker, useOfferedLooks } from './PictureControlPicker.tsx';
import type { Look } from './usePendingLook.ts';

/**
 * The look is the pending one, and onChange takes just the fields that changed.
 */
interface LookControlProps {
  look: Look;
  onChange: (changed: Partial<Look>) => void;
}

export function PictureControlField({ look: { pictureControl }, onChange }: LookControlProps) {
  const { t } = useI18n();
  const shotName = useEditor(({ metadata }) => metadata?.profile);
  // Asked for here and not in the picker, so the list is requested before the dialog opens and is
  // kept when it closes.
  const offered = useOfferedLooks();
  const [isPicking, setIsPicking] = useState(false);
  const known = PICTURE_CONTROLS.find(({ key }) => key === pictureControl);
  // A key that is not in the table gets the label of the look recorded in the shot.
  const label = known ? getPictureControlOptionLabel(known, shotName) : getShotPictureControlLabel(shotName);
  // Each look starts at its own default strength.
  const choose = (key: string) => {
    // Both fields must go in one call: the parent's choose merges into the choices of its last
    // render, so a second call in the same event would overwrite the first.
    onChange({ pictureControl: key, pcApplyLevel: null });
    setIsPicking(false);
  };
  return (
    <div>
      <div className={panel.line}>
        Picture Control
        {pictureControl !== 'asshot' && <ResetLink onClick={() => choose('asshot')} />}
      </div>
      <div className={panel.chooser}>
        <Button aria-haspopup="dialog" onClick={() => setIsPicking(true)} {...tooltip(label)}>
          <span>{label}</span>
          <span className={panel.tag}>{t('edit.preview.label')}</span>
        </Button>
      </div>
      {isPicking && (
        <PictureControlPicker
          looks={offered}
          shotLabel={getShotPictureControlLabel(shotName)}
          chosenKey={pictureControl}
          onChoose={choose}
          onClose={() => setIsPicking(false)}
        />
      )}
    </div>
  );
}

/** The strength of a look; nothing for a look that has none. */
export function ApplyLevel({ look, onChange, disabled }: LookControlProps & { disabled: boolean }) {
  const { t } = useI18n();
  const usual = defaultPcApplyLevelFor(look.pictureControl);
  if (usual === null) return null;
  // An own strength of 0 is kept. If the usual strength is 50, null shows 50 without a reset link,
  // while 0 shows 0 with one.
  const level = look.pcApplyLevel ?? usual;
  return (
    <div className={styles.applyLevel}>
      <Slider
        label={t('edit.nikonSdk.applyLevel')}
        min={0}
        max={100}
        step={1}
        value={level}
        defaultValue={usual}
        disabled={disabled}
        onChange={(pcApplyLevel) => onChange({ pcApplyLevel })}
      />
      {level !== usual && <ResetLink onClick={() => onChange({ pcApplyLevel: null })} />}
    </div>
  );
}

function ResetLink({ onClick }: { onClick: () => void }) {
  const { t } = useI18n();
  return (
    <button type="button" className={panel.link} onClick={onClick}>
      {t('edit.reset')}
    </button>
  );
}
