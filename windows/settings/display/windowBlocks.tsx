/*
 * Offers the settings for language, memory budget, wheel direction, remote open mode and the
 * second window. The language goes through the i18n hook, while the others read and write UI
 * settings by key through useUiSetting. The blocks share no state, so they can be placed in any
 * order. Only the switch for the second window does something besides storing its value.
 */
import { DISPLAY_MEMORY_BUDGETS } from '../../../common/settings/memoryBudget.ts';
import { useI18n } from '../../i18n/index.ts';
import { inBackground } from '../../state/index.ts';
import { SettingBlock, SettingSelect, SettingSwitch } from '../../ui/index.ts';
import { useUiSetting } from '../useSetting.ts';

/** Each in its own script, so that it is found whatever the present language. */
const LANGUAGE_OPTIONS = [
  { value: 'ja', label: '日本語' },
  { value: 'en', label: 'English' },
  { value: 'zh-Hans', label: '简体中文' },
  { value: 'zh-Hant', label: '繁體中文' },
  { value: 'ko', label: '한국어' },
] as const;

/**
 * `preference` is what the user chose and may be `system`, so it isn't necessarily a language. The
 * system option comes first and is translated, unlike the names of the languages.
 */
export function LanguageBlock() {
  const { t, preference, setLanguage } = useI18n();
  return (
    <SettingBlock title={t('app.settings.uiLanguage.title')} isWide>
      <SettingSelect
        label={t('app.settings.uiLanguage.label')}
        help={t('app.settings.uiLanguage.help')}
        value={preference}
        options={[{ value: 'system', label: t('app.settings.uiLanguage.system') }, ...LANGUAGE_OPTIONS]}
        onChange={(chosen) => inBackground(setLanguage(chosen))}
      />
    </SettingBlock>
  );
}

/**
 * Each value of DISPLAY_MEMORY_BUDGETS also ends a translation key, so a budget added there needs
 * a label under `app.settings.display.memory` as well.
 */
export function PerformanceBlock() {
  const { t } = useI18n();
  const [budget, setBudget] = useUiSetting('displayMemoryBudget');
  return (
    <SettingBlock title={t('app.settings.display.performance')} isWide>
      <SettingSelect
        label={t('app.settings.display.memoryBudget')}
        help={t('app.settings.display.memoryBudgetHelp')}
        value={budget}
        options={DISPLAY_MEMORY_BUDGETS.map((value) => ({
          value,
          label: t(`app.settings.display.memory.${value}`),
        }))}
        onChange={setBudget}
      />
    </SettingBlock>
  );
}

export function EditControlsBlock() {
  const { t } = useI18n();
  const [isInverted, setIsInverted] = useUiSetting('invertEditWheelDirection');
  return (
    <SettingBlock title={t('app.settings.display.editControls')} isWide>
      <SettingSwitch
        label={t('app.settings.display.invertWheel')}
        help={t('app.settings.display.invertWheelHelp')}
        isOn={isInverted}
        onChange={setIsInverted}
      />
    </SettingBlock>
  );
}

/**
 * Sets `remoteOpenMode`, the name that the select in the remote panel also saves under. Both write
 * out the same two options, so a further mode has to be added in both places.
 */
export function RemoteBlock() {
  const { t } = useI18n();
  const [mode, setMode] = useUiSetting('remoteOpenMode');
  return (
    <SettingBlock title="Remote" isWide>
      <SettingSelect
        label={t('app.settings.display.remoteAction')}
        help={t('app.settings.display.remoteActionHelp')}
        value={mode}
        options={[
          { value: 'preview', label: t('remote.preview') },
          { value: 'edit', label: t('remote.edit') },
        ]}
        onChange={setMode}
      />
    </SettingBlock>
  );
}

export function MultiWindowBlock() {
  const { t } = useI18n();
  const [isSeparate, setIsSeparate] = useUiSetting('multiWindowEnabled');
  const [isRestored, setIsRestored] = useUiSetting('restoreLastSession');
  // Switching off also closes the preview window, which would otherwise stay open against the
  // setting. Switching on only stores the value here and opens nothing.
  const switchSecondWindow = (isOn: boolean) => {
    setIsSeparate(isOn);
    if (!isOn) inBackground(window.vexaAPI.closePreviewWindow());
  };
  return (
    <SettingBlock title={t('app.settings.display.multiWindow')} isWide>
      <SettingSwitch
        label={t('app.settings.display.separateWindow')}
        help={t('app.settings.display.separateWindowHelp')}
        isOn={isSeparate}
        onChange={switchSecondWindow}
      />
      <SettingSwitch
        label={t('app.settings.display.restoreSession')}
        help={t('app.settings.display.restoreSessionHelp')}
        isOn={isRestored}
        onChange={setIsRestored}
      />
    </SettingBlock>
  );
}
