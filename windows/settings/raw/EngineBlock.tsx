import {
  engineOffersOf,
  isEngineOffered,
  resolveSupportedNikonDefaultEngine,
} from '../../../common/edit/engine.ts';
import { canUseAppleRawEdit } from '../../../common/export/platformGates.ts';
import { useI18n } from '../../i18n/index.ts';
import { useAnswer } from '../../state/index.ts';
import {
  SettingBlock,
  SettingCheckbox,
  SettingHelp,
  SettingIndent,
  SettingNote,
  SettingSelect,
} from '../../ui/index.ts';
import type { RawSettingsForm } from './useRawSettings.ts';

const ENGINES = [
  { value: 'nikon-sdk', key: 'nikon', name: 'Nikon RAW SDK', shortName: 'Nikon SDK' },
  { value: 'apple-raw', key: 'apple', name: 'Apple RAW', shortName: 'Apple RAW' },
  { value: 'libraw', key: 'libraw', name: 'LibRaw', shortName: 'LibRaw' },
] as const;

export function EngineBlock({ settings, disabled, change }: RawSettingsForm) {
  const { t } = useI18n();
  const [installed] = useAnswer(window.vexaAPI.editmodeInstalledEngines, { nikonSdk: true, appleRaw: true });
  const offers = engineOffersOf(installed);
  const engines = ENGINES.filter(({ value }) => value !== 'apple-raw' || canUseAppleRawEdit());
  const nameOf = (engine: string) => engines.find(({ value }) => value === engine)?.name ?? engine;
  const preferred = settings.nikonDefaultEngine;
  return (
    <SettingBlock isWide>
      <SettingCheckbox
        label={t('app.raw.enable')}
        help={`${t('app.raw.enable.offHelp')}\n${t('app.raw.enable.onHelp')}`}
        isChecked={settings.developModeEnabled}
        onChange={(developModeEnabled) => change({ developModeEnabled })}
        disabled={disabled}
      />
      <SettingIndent>
        <SettingSelect
          label={t('app.raw.preferredEngine')}
          help={t('app.raw.preferredEngineHelp')}
          value={preferred}
          options={engines.map(({ value, key }) => ({ value, label: t(`app.raw.engine.${key}`) }))}
          onChange={(nikonDefaultEngine) => change({ nikonDefaultEngine })}
          disabled={disabled}
        />
        {!isEngineOffered(preferred, offers) && (
          <SettingNote tone="warning">{`${nameOf(preferred)}: ${t('edit.engine.notInstalled')}`}</SettingNote>
        )}
        {engines.map(({ key, name }) => (
          <SettingHelp key={key}>
            <strong>{name}:</strong> {t(`app.raw.engine.${key}Help`)}
          </SettingHelp>
        ))}
        <SettingNote tone="warning">{t('app.raw.engine.heWarning')}</SettingNote>
      </SettingIndent>
      <div>
        <SettingHelp>
          {t('app.raw.engine.startsWith', {
            engine: nameOf(resolveSupportedNikonDefaultEngine(settings, offers)),
          })}
        </SettingHelp>
        <SettingHelp>{t('app.raw.engine.routes')}</SettingHelp>
        <SettingHelp>
          {t('app.raw.engine.switchHelp', {
            engines: [...engines.map(({ shortName }) => shortName), 'JPG'].join(' / '),
          })}
        </SettingHelp>
      </div>
    </SettingBlock>
  );
}
