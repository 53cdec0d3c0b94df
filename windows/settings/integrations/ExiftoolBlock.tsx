/*
 * Switches the use of ExifTool on or off and tells whether the program is available. The switch
 * and the status are separate values: the status is read whether or not the switch is on, but
 * shown only while it's on. The button asks for the status again, for instance after the program
 * has been installed.
 */
import type { ExiftoolStatus } from '../../../bridge/contract/exiftoolExtension.ts';
import { useI18n } from '../../i18n/index.ts';
import { inBackground, useAnswer } from '../../state/index.ts';
import {
  Button,
  SettingBlock,
  SettingHelp,
  SettingLine,
  SettingNote,
  SettingSwitch,
} from '../../ui/index.ts';
import { useStoredSetting } from '../useSetting.ts';

export function ExiftoolBlock() {
  const { t } = useI18n();
  const { vexaAPI } = window;
  const [status, setStatus] = useAnswer<ExiftoolStatus | null>(vexaAPI.exiftoolExtGetStatus, null);
  const recheck = () => inBackground(vexaAPI.exiftoolExtGetStatus(), setStatus);
  // The status is asked for again only once the new value is stored, so the answer can take it
  // into account. If storing fails, `then` skips the recheck.
  const [isOn, setIsOn] = useStoredSetting(
    vexaAPI.exiftoolExtGetEnabled,
    (isEnabled) => vexaAPI.exiftoolExtSetEnabled(isEnabled).then(recheck),
    false,
  );
  return (
    <SettingBlock title={t('app.settings.integrations.exiftool')}>
      <SettingSwitch
        label={t('app.settings.integrations.exiftoolEnable')}
        help={t('app.settings.integrations.exiftoolHelp')}
        tint="amber"
        isOn={isOn}
        onChange={setIsOn}
      />
      {isOn && (
        <>
          {status?.available ? (
            <SettingNote tone="good">
              {t('app.settings.integrations.exiftoolInstalled', { version: status.version ?? '' })}
            </SettingNote>
          ) : (
            <SettingNote tone="warning">{t('app.settings.integrations.exiftoolMissing')}</SettingNote>
          )}
          <SettingLine>
            <Button onClick={recheck}>{t('app.common.recheck')}</Button>
          </SettingLine>
          <SettingHelp>{t('app.settings.integrations.exiftoolRescanHelp')}</SettingHelp>
        </>
      )}
    </SettingBlock>
  );
}
