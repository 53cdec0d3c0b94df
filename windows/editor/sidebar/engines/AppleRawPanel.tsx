/*
 * Draws the settings for decoding with Apple RAW: noise reduction, the filters and a reset. The
 * probe stored with the picture decides which controls are offered, by way of
 * `appleRawControlsOf`, and the values come from the edit. Changes go through `commit`; those to
 * the filters are first merged and normalised as one state in `Filters`. The header shows the
 * decoder and either the noise reduction amounts or a loading note.
 */
import { pick } from 'es-toolkit';
import { useShallow } from 'zustand/react/shallow';
import type { AppleRawProbeResult } from '../../../../common/decoding/rawDecoding.ts';
import {
  APPLE_RAW_NR,
  type AppleRawFilterState,
  appleRawFilterStateIsDefault,
  formatAppleRawEngineLabel,
  formatAppleRawEngineTitle,
  getAppleRawDecoderMajor,
  normalizeAppleRawFilterState,
} from '../../../../common/edit/appleRaw.ts';
import { DEFAULT_EDIT, type Edit } from '../../../../common/edit/edit.ts';
import { useI18n } from '../../../i18n/index.ts';
import { Button, Checkbox, Slider, tooltip } from '../../../ui/index.ts';
import { commit } from '../../session/commit.ts';
import { useEditor } from '../../session/editorStore.ts';
import { isDeveloping } from '../../session/selectors.ts';
import panel from '../panel.module.css';
import { StoredSection } from '../StoredSection.tsx';
import styles from './engines.module.css';
import { appleRawControlsOf } from './panelRules.ts';

type Controls = ReturnType<typeof appleRawControlsOf>;

/**
 * Shared by the luminance and colour sliders, so both have the same range and default.
 */
const NR_RANGE = {
  min: APPLE_RAW_NR.min,
  max: APPLE_RAW_NR.max,
  step: 1,
  defaultValue: APPLE_RAW_NR.default,
};

/**
 * Names the edit fields that belong to this panel. It serves both to read them and, given
 * `DEFAULT_EDIT`, to reset them without touching the rest of the edit. A field added to the panel
 * has to be added here to be reset with the others.
 */
const settingsOf = (edit: Edit) =>
  pick(edit, ['appleRawLuminanceNoiseReduction', 'appleRawColorNoiseReduction', 'appleRawFilters']);

/** The options of the system's RAW engine. A change decodes the still again once it has come to rest. */
export function AppleRawPanel() {
  const { t } = useI18n();
  // Undefined while there is no picture or it carries no probe; the badge and the rules for the
  // controls are given it in that case too.
  const probe = useEditor(({ picture }) => picture?.appleRaw);
  const isLoading = useEditor(isDeveloping);
  const {
    appleRawLuminanceNoiseReduction: luminance,
    appleRawColorNoiseReduction: color,
    appleRawFilters: filters,
  } = useEditor(useShallow(({ edit }) => settingsOf(edit)));
  const controls = appleRawControlsOf(probe);
  const { hasLuminanceNr, hasColorNr } = controls;
  // Loading takes the place of the amounts. Otherwise luminance 20 and colour 35 read "NR 20/35",
  // or just "NR 20" where colour noise reduction isn't offered.
  const status = isLoading ? (
    <span className={panel.busy}>{t('edit.appleRaw.loading')}</span>
  ) : (
    <span className={styles.whole}>NR {hasColorNr ? `${luminance}/${color}` : luminance}</span>
  );
  // The two sliders treat missing support differently: luminance stays visible but disabled, with
  // a note in its label, while colour is left out altogether. The reset button is enabled as soon
  // as either amount is above 0 or a filter has left its default.
  return (
    <StoredSection
      name="appleRaw"
      title="Apple RAW"
      hint={t('edit.appleRaw.toggle')}
      status={
        <>
          <DecoderBadge probe={probe} />
          {status}
        </>
      }
    >
      <div>
        <Slider
          label={
            t('edit.slider.luminanceNR') + (hasLuminanceNr ? '' : ` ${t('edit.appleRaw.unsupportedMac')}`)
          }
          value={luminance}
          valueText={hasLuminanceNr ? undefined : t('edit.appleRaw.unavailable')}
          disabled={!hasLuminanceNr}
          onChange={(appleRawLuminanceNoiseReduction) => commit({ appleRawLuminanceNoiseReduction })}
          {...NR_RANGE}
        />
        {hasColorNr && (
          <Slider
            label={t('edit.slider.colorNR')}
            value={color}
            onChange={(appleRawColorNoiseReduction) => commit({ appleRawColorNoiseReduction })}
            {...NR_RANGE}
          />
        )}
      </div>
      <Filters filters={filters} controls={controls} />
      <Button
        disabled={luminance === 0 && color === 0 && appleRawFilterStateIsDefault(filters)}
        onClick={() => commit(settingsOf(DEFAULT_EDIT))}
      >
        {t('edit.appleRaw.reset')}
      </Button>
    </StoredSection>
  );
}

/**
 * Shows which decoder the probe selected. The major version goes into a data attribute, where the
 * style sheet can pick it up, and the longer description into the tooltip.
 */
function DecoderBadge({ probe }: { probe: AppleRawProbeResult | undefined }) {
  return (
    <span
      className={styles.decoder}
      data-major={getAppleRawDecoderMajor(probe?.selectedDecoderVersion)}
      {...tooltip(formatAppleRawEngineTitle(probe))}
    >
      {formatAppleRawEngineLabel(probe)}
    </span>
  );
}

function Filters({ filters, controls }: { filters: AppleRawFilterState; controls: Controls }) {
  const { t } = useI18n();
  // Lays the changed field over the present filters and commits the whole state, because
  // `appleRawFilters` is a single field of the edit: committing the changed part alone would lose
  // the other filters.
  const change = (changed: Partial<AppleRawFilterState>) =>
    commit({ appleRawFilters: normalizeAppleRawFilterState({ ...filters, ...changed }) });
  // The sliders are built from the list in `controls`, which brings each one's key, label, range
  // and default along. A filter standing exactly at its default reads "Auto" in place of its
  // number. The box for gamut mapping is there in any case, the one for lens correction only where
  // `controls` offers it.
  return (
    <div>
      <div className={panel.line}>
        <h4 className={panel.heading}>Apple RAW Filter</h4>
        {!appleRawFilterStateIsDefault(filters) && <span className={panel.tag}>{t('edit.edited')}</span>}
      </div>
      {controls.filters.map(({ key, label, min, max, default: automatic }) => (
        <Slider
          key={key}
          label={t(label)}
          min={min}
          max={max}
          step={1}
          value={filters[key]}
          valueText={filters[key] === automatic ? 'Auto' : undefined}
          defaultValue={automatic}
          onChange={(amount) => change({ [key]: amount })}
        />
      ))}
      <Checkbox
        label={t('edit.appleRaw.gamutMapping')}
        isChecked={filters.gamutMappingEnabled}
        onChange={(gamutMappingEnabled) => change({ gamutMappingEnabled })}
      />
      {controls.hasLensCorrection && (
        <Checkbox
          label={t('edit.appleRaw.lensCorrection')}
          isChecked={filters.lensCorrectionEnabled}
          onChange={(lensCorrectionEnabled) => change({ lensCorrectionEnabled })}
        />
      )}
    </div>
  );
}
