/*
 * Shows and edits the camera-match switch and amount of the open still, each of which may be unset
 * and then falls back to the RAW settings. Both fields come from the editor store, are resolved
 * against the settings on each render, and go back through commit, so the panel holds no state of
 * its own. The select writes a patch from a fixed table, while the slider writes only the amount
 * and is disabled when the resolved switch is off.
 */
import { rawSettingsRecord } from '../../../../common/decoding/rawSettings.ts';
import { useI18n } from '../../../i18n/index.ts';
import { Slider } from '../../../ui/index.ts';
import { commit } from '../../session/commit.ts';
import { useEditor } from '../../session/editorStore.ts';
import panel from '../panel.module.css';
import styles from './engines.module.css';
import { WideSelect } from './WideSelect.tsx';

/**
 * Each entry is the patch that its option commits, where null stands for having no own value. Only
 * follow clears the amount too; on and off leave it out, so an own amount outlasts switching off
 * and on again.
 */
const MODES = {
  follow: { librawAutoEvEnabled: null, cameraMatchAmount: null },
  on: { librawAutoEvEnabled: true },
  off: { librawAutoEvEnabled: false },
};
const AMOUNT = rawSettingsRecord.fields.cameraMatchAmount;

/** How far this still is pulled toward the camera's own JPEG, where it is not to follow the RAW settings. */
export function CameraMatchPanel() {
  const { t } = useI18n();
  const settings = useEditor((state) => state.rawSettings);
  const ownSwitch = useEditor(({ edit }) => edit.librawAutoEvEnabled);
  // Only a missing own amount falls back, so an own 0 stays 0.
  const amount = useEditor(({ edit }) => edit.cameraMatchAmount) ?? settings.cameraMatchAmount;
  // An own false wins over a true in the settings, which is why this tests for null and not for
  // falsehood.
  const isOn = ownSwitch ?? settings.librawAutoEvEnabled;
  const ownMode = isOn ? 'on' : 'off';
  const followed = `${settings.librawAutoEvEnabled ? 'On' : 'Off'} · ${Math.round(settings.cameraMatchAmount)}%`;
  return (
    <section className={styles.cameraMatch} data-section="cameraMatch">
      <header className={panel.line}>
        <h3>Camera Match</h3>
        <span className={panel.help}>{isOn ? `${Math.round(amount)}%` : 'Off'}</span>
      </header>
      <WideSelect
        label="Camera Match"
        isLabelHidden
        value={ownSwitch === null ? 'follow' : ownMode}
        options={[
          { value: 'follow', label: `${t('edit.cameraMatch.followSettings')} (${followed})` },
          { value: 'on', label: t('edit.cameraMatch.on') },
          { value: 'off', label: t('edit.cameraMatch.off') },
        ]}
        onChange={(mode) => commit(MODES[mode])}
      />
      <Slider
        label={t('edit.amount')}
        unit="%"
        min={AMOUNT.min}
        max={AMOUNT.max}
        step={1}
        value={amount}
        defaultValue={settings.cameraMatchAmount}
        disabled={!isOn}
        onChange={(cameraMatchAmount) => commit({ cameraMatchAmount })}
      />
      <p className={panel.help}>{t('edit.cameraMatch.help')}</p>
    </section>
  );
}
