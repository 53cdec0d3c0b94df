/*
 * Looks for a newer release on request, and stores whether the user wants to be told of updates. A
 * check ends in one of three dialogs: it failed, this version is the newest, or a newer one can be
 * downloaded. The button is disabled while a check is under way.
 */
import { showAlert, showConfirm } from '../../dialogs/index.ts';
import { inBackground } from '../../state/index.ts';
import { SettingAction, SettingBlock, SettingCheckbox } from '../../ui/index.ts';
import { useBusy, useStoredSetting } from '../useSetting.ts';

/** In Japanese whatever the language, like the update notice. */
export function VersionBlock() {
  const { vexaAPI } = window;
  const [isChecking, whileChecking] = useBusy();
  const [isNotified, setIsNotified] = useStoredSetting(
    vexaAPI.appUpdateNotificationsEnabled,
    vexaAPI.appUpdateSetNotificationsEnabled,
    true,
  );

  async function check(): Promise<void> {
    const { error, updateAvailable, currentVersion, latestVersion, downloadUrl } = await whileChecking(
      vexaAPI.appUpdateCheck(),
    );
    // Tested first, so that a failed check isn't reported as an up-to-date version.
    if (error) return showAlert({ text: () => `最新バージョンを確認できませんでした。\n${error}` });
    if (!updateAvailable)
      return showAlert({ text: () => `このバージョン（v${currentVersion}）は最新です。` });
    const isWanted = await showConfirm({
      text: () => `v${latestVersion} を利用できます。ダウンロードページを開きますか？`,
      action: 'app.common.continue',
    });
    // The page is opened only with the user's consent and only if the answer brought an address
    // for it.
    if (isWanted && downloadUrl) await vexaAPI.appUpdateOpenDownload(downloadUrl);
  }

  return (
    <SettingBlock title="Version">
      <SettingAction
        title="最新バージョンを確認"
        help="公式サイトで最新リリースを確認します。"
        disabled={isChecking}
        onClick={() => inBackground(check())}
      />
      <SettingCheckbox
        label="バージョンアップ警告を出す"
        help="起動時に新しいバージョンを案内します。"
        isChecked={isNotified}
        onChange={setIsNotified}
      />
    </SettingBlock>
  );
}
