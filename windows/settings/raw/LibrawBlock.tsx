import { LIBRAW_BAYER_DEMOSAIC_VALUES, LIBRAW_FBDD_VALUES } from '../../../common/decoding/rawSettings.ts';
import { useI18n } from '../../i18n/index.ts';
import { SettingBlock, SettingCheckbox, SettingIndent, SettingSelect, Slider } from '../../ui/index.ts';
import type { RawSettingsForm } from './useRawSettings.ts';

const HIGHLIGHT_MODES = [
  ['clip', 'clip'],
  ['blend', 'blend'],
  ['rebuild-3', 'rebuild3'],
  ['rebuild-5', 'rebuild5'],
  ['rebuild-7', 'rebuild7'],
  ['rebuild-9', 'rebuild9'],
] as const;

export function LibrawBlock(form: RawSettingsForm) {
  const { t } = useI18n();
  const { settings, disabled, change } = form;
  const shared = (name: 'bayer' | 'xtrans' | 'fbdd' | 'highlight') => ({
    label: t(`app.raw.libraw.${name}`),
    help: t(`app.raw.libraw.${name}Help`),
    disabled,
  });
  return (
    <SettingBlock title={t('app.raw.libraw.title')} help={t('app.raw.libraw.help')} isWide>
      <SettingSelect
        {...shared('bayer')}
        value={settings.librawBayerDemosaic}
        options={LIBRAW_BAYER_DEMOSAIC_VALUES.map((value) => ({
          value,
          label: t(`app.raw.libraw.bayer.${value}`),
        }))}
        onChange={(librawBayerDemosaic) => change({ librawBayerDemosaic })}
      />
      <SettingSelect
        {...shared('xtrans')}
        value={String(settings.librawXtransPasses)}
        options={[
          { value: '3', label: t('app.raw.libraw.xtrans.three') },
          { value: '1', label: t('app.raw.libraw.xtrans.one') },
        ]}
        onChange={(passes) => change({ librawXtransPasses: passes === '1' ? 1 : 3 })}
      />
      <SettingSelect
        {...shared('fbdd')}
        value={settings.librawFbddNr}
        options={LIBRAW_FBDD_VALUES.map((value) => ({ value, label: t(`app.raw.libraw.fbdd.${value}`) }))}
        onChange={(librawFbddNr) => change({ librawFbddNr })}
      />
      <SettingSelect
        {...shared('highlight')}
        value={settings.librawHighlightMode}
        options={HIGHLIGHT_MODES.map(([value, key]) => ({
          value,
          label: t(`app.raw.libraw.highlight.${key}`),
        }))}
        onChange={(librawHighlightMode) => change({ librawHighlightMode })}
      />
      <CameraMatch {...form} />
    </SettingBlock>
  );
}

function CameraMatch({ settings, disabled, change }: RawSettingsForm) {
  const { t } = useI18n();
  return (
    <>
      <SettingCheckbox
        label={t('app.raw.cameraMatch.title')}
        help={t('app.raw.cameraMatch.help')}
        isChecked={settings.librawAutoEvEnabled}
        onChange={(librawAutoEvEnabled) => change({ librawAutoEvEnabled })}
        disabled={disabled}
      />
      <SettingIndent>
        <Slider
          label={t('app.raw.cameraMatch.amount')}
          min={0}
          max={100}
          step={1}
          unit="%"
          defaultValue={100}
          value={settings.cameraMatchAmount}
          onChange={(cameraMatchAmount) => change({ cameraMatchAmount })}
          disabled={disabled || !settings.librawAutoEvEnabled}
        />
      </SettingIndent>
    </>
  );
}
