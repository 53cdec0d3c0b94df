/*
 * Offers a settings action that discards the results of the analysis, after a confirmation.
 */
import { showAlert, showConfirm } from '../dialogs/index.ts';
import { useI18n } from '../i18n/index.ts';
import { inBackground } from '../state/index.ts';
import { SettingAction, SettingBlock } from '../ui/index.ts';

export function VisionAnalysisBlock() {
  const { t } = useI18n();
  return (
    <SettingBlock title={t('app.settings.data.vision')}>
      <SettingAction
        title={t('app.settings.data.analysisReset')}
        help={t('app.settings.data.analysisResetHelp')}
        tone="warning"
        onClick={() => inBackground(resetAnalysis())}
      />
    </SettingBlock>
  );
}

/**
 * The steps run strictly in turn. Declining ends it before anything is touched, and the closing
 * message appears only once the reset has succeeded: a rejection skips it and reaches
 * inBackground.
 */
async function resetAnalysis(): Promise<void> {
  const isWanted = await showConfirm({
    text: (t) => `${t('app.settings.data.vision')}\n${t('app.settings.data.analysisResetConfirm')}`,
    action: 'app.settings.data.analysisReset',
    isIrreversible: true,
  });
  if (!isWanted) return;
  await window.vexaAPI.aiResetAnalysis();
  await showAlert({ text: (t) => t('app.settings.data.analysisResetDone') });
}
