import { showAlert, showConfirm } from '../../dialogs/index.ts';
import { useI18n } from '../../i18n/index.ts';
import { inBackground, resetLibrary } from '../../state/index.ts';
import { SettingAction, SettingBlock } from '../../ui/index.ts';
import { useBusy } from '../useSetting.ts';

export function ResetBlock() {
  const { t } = useI18n();
  const [isResetting, whileResetting] = useBusy();

  async function reset(): Promise<void> {
    const isWanted = await showConfirm({
      text: (t) => t('app.settings.data.resetConfirm'),
      action: 'app.settings.data.resetAll',
      isIrreversible: true,
    });
    if (!isWanted) return;
    if (await whileResetting(resetLibrary()))
      await showAlert({ text: (t) => t('app.settings.data.resetDone') });
  }

  return (
    <SettingBlock title={t('app.settings.data.reset')} isWide>
      <SettingAction
        title={t('app.settings.data.resetAll')}
        help={t('app.settings.data.resetHelp')}
        tone="danger"
        disabled={isResetting}
        onClick={() => inBackground(reset())}
      />
    </SettingBlock>
  );
}
