/*
 * Offers the settings for matching RAW and JPEG names, for burst stacking and for custom tags.
 * Each block has its value from another place: the first from a pair of `vexaAPI` calls, the
 * second from a UI setting found by its key, the third straight from the file store. The switches
 * show that value and hold no state themselves.
 */
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { SettingBlock, SettingCheckbox, SettingIndent, SettingSwitch } from '../../ui/index.ts';
import { useStoredSetting, useUiSetting } from '../useSetting.ts';

export function MatchingNamesBlock() {
  const { t } = useI18n();
  const { scannerGetShowJpegSidecars, scannerSetShowJpegSidecars } = window.vexaAPI;
  const [isShown, setIsShown] = useStoredSetting(
    scannerGetShowJpegSidecars,
    scannerSetShowJpegSidecars,
    false,
  );
  return (
    <SettingBlock title={t('app.settings.display.matchingNames')}>
      <SettingCheckbox
        label={t('app.settings.display.showRawJpg')}
        help={t('app.settings.display.showRawJpgHelp')}
        isChecked={isShown}
        onChange={setIsShown}
      />
    </SettingBlock>
  );
}

/**
 * When stacking is switched on, the main window has the burst numbers read that the files of the active folder lack.
 */
export function StackingBlock() {
  const { t } = useI18n();
  const [isOn, setIsOn] = useUiSetting('nikonBurstAutoStackingEnabled');
  return (
    <SettingBlock title={t('app.settings.display.stacking')}>
      <SettingSwitch
        label={t('app.settings.display.burstStack')}
        help={t('app.settings.display.burstStackHelp')}
        isOn={isOn}
        onChange={setIsOn}
      />
    </SettingBlock>
  );
}

/**
 * Each switch writes the whole settings object, spread from the one last rendered, so that
 * changing one field keeps the others. Switching the tags off hides the shortcut switch but
 * doesn't reset it: if `numberShortcutSwapEnabled` was true, it's written back as true.
 */
export function CustomTagsBlock() {
  const { t } = useI18n();
  const settings = useFileStore((store) => store.customTagSettings);
  // Taken without a subscription, as only the settings above need to render the block again when
  // they change.
  const { setCustomTagSettings } = useFileStore.getState();
  return (
    <SettingBlock title={t('app.settings.display.customTags')}>
      <SettingSwitch
        label={t('app.settings.display.customTagsEnable')}
        help={t('app.settings.display.customTagsEnableHelp')}
        isOn={settings.enabled}
        onChange={(enabled) => setCustomTagSettings({ ...settings, enabled })}
      />
      {settings.enabled && (
        <SettingIndent>
          <SettingSwitch
            label={t('app.settings.display.customTagsShortcuts')}
            help={t('app.settings.display.customTagsShortcutsHelp')}
            isOn={settings.numberShortcutSwapEnabled}
            onChange={(isOn) => setCustomTagSettings({ ...settings, numberShortcutSwapEnabled: isOn })}
          />
        </SettingIndent>
      )}
    </SettingBlock>
  );
}
