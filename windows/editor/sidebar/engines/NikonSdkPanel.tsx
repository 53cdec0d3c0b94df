/*
 * Gathers the Nikon SDK's look settings and applies them in one go. Its controls read and change
 * the pending look of usePendingLook, not the edit, so nothing is decoded until Apply commits that
 * look. Reset skips the pending stage and commits the defaults at once. In the HLG mode a warning
 * appears and the D-Lighting select is left out, while the hook holds that field at its default.
 */
import { ADL_OPTIONS, SDK_NR_OPTIONS } from '../../../../common/edit/looks.ts';
import { useI18n } from '../../../i18n/index.ts';
import { Button, tooltip } from '../../../ui/index.ts';
import { useEditor } from '../../session/editorStore.ts';
import { isDeveloping, isLoaded, isNikonHlgSdkEditMode, isReady } from '../../session/selectors.ts';
import panel from '../panel.module.css';
import { StoredSection } from '../StoredSection.tsx';
import { ApplyLevel, PictureControlField } from './PictureControlField.tsx';
import { formatDecodeTime } from './panelRules.ts';
import { usePendingLook } from './usePendingLook.ts';
import { WideSelect } from './WideSelect.tsx';

/**
 * Renames key to value, as the selects expect, and drops any other columns of the table.
 */
const optionsOf = (table: readonly { key: string; label: string }[]) =>
  table.map(({ key, label }) => ({ value: key, label }));

/** The camera's own development of a Nikon RAW file: its look, Active D-Lighting and noise reduction. */
export function NikonSdkPanel() {
  const { t } = useI18n();
  // Both conditions must hold before the fieldset unlocks. A decode in progress is not tested here
  // by name, since choices may go on while one runs.
  const disabled = useEditor((state) => !isReady(state) || !isLoaded(state));
  const isHlgMode = useEditor(isNikonHlgSdkEditMode);
  // Apply needs a pending look that differs from the applied one. Reset is disabled only when the
  // defaults are applied and nothing differs from them, so it can also discard unapplied choices.
  const { pending, isDirty, isDefault, choose, apply, reset } = usePendingLook();
  // A stored key that the table lacks is shown as the first option, which keeps the label and the
  // tooltip defined.
  const noiseReduction =
    SDK_NR_OPTIONS.find(({ key }) => key === pending.sdkNoiseReduction) ?? SDK_NR_OPTIONS[0];
  return (
    <StoredSection
      name="nikonSdk"
      title="Nikon SDK"
      hint={t('edit.nikonSdk.toggle')}
      status={<DecodeStatus />}
    >
      {isHlgMode && <p className={panel.warning}>{t('edit.nikonSdk.hlgHelp')}</p>}
      <Hint isPreparing={disabled} isHlgMode={isHlgMode} />
      <fieldset className={panel.rows} disabled={disabled}>
        <div className={panel.buttons}>
          <Button disabled={isDefault} onClick={reset} {...tooltip(t('edit.nikonSdk.resetTitle'))}>
            {t('edit.nikonSdk.reset')}
          </Button>
          <Button kind="primary" disabled={!isDirty} onClick={apply}>
            {isDirty ? 'Apply SDK' : 'No Change'}
          </Button>
        </div>
        <PictureControlField look={pending} onChange={choose} />
        <ApplyLevel look={pending} onChange={choose} disabled={disabled} />
        {!isHlgMode && (
          <WideSelect
            label="Active D-Lighting"
            value={pending.activeDLighting}
            options={optionsOf(ADL_OPTIONS)}
            onChange={(activeDLighting) => choose({ activeDLighting })}
          />
        )}
        <div {...tooltip(noiseReduction.label)}>
          <WideSelect
            label="SDK Noise Reduction"
            value={noiseReduction.key}
            options={optionsOf(SDK_NR_OPTIONS)}
            onChange={(sdkNoiseReduction) => choose({ sdkNoiseReduction })}
          />
        </div>
      </fieldset>
    </StoredSection>
  );
}

/**
 * Shows the running decode first, and otherwise how long the last one took.
 */
function DecodeStatus() {
  const { t } = useI18n();
  const isLoading = useEditor(isDeveloping);
  const lastMs = useEditor((state) => state.lastDecodeMs);
  if (isLoading) return <span className={panel.busy}>{t('edit.nikonSdk.loadingRaw16')}</span>;
  // Tests for null so that a time of 0 would still be shown; 12140 ms reads as 12.1s.
  return lastMs !== null && <span>{`${t('edit.nikonSdk.lastExact')} ${formatDecodeTime(lastMs)}`}</span>;
}

function Hint({ isPreparing, isHlgMode }: { isPreparing: boolean; isHlgMode: boolean }) {
  const { t } = useI18n();
  const isLoading = useEditor(isDeveloping);
  // The order matters: locked controls are explained before a running decode, whose text invites
  // further changes.
  const text = () => {
    if (isPreparing)
      return 'Preview preparing... Nikon SDK controls will unlock once the current image is visible';
    if (isLoading) return 'RAW16 exact loading in progress. You can keep changing PC / ADL / NR and re-apply';
    return t(isHlgMode ? 'edit.nikonSdk.redecodeHlg' : 'edit.nikonSdk.redecode');
  };
  return <p className={panel.help}>{text()}</p>;
}
