import { nameOf } from '../../../common/base/paths.ts';
import type { ScanWarning } from '../../../common/library/scan.ts';
import { showAlert, showConfirm } from '../../dialogs/index.ts';
import { type Translate, useI18n } from '../../i18n/index.ts';
import { inBackground, useFileStore } from '../../state/index.ts';
import { SettingAction, SettingBlock } from '../../ui/index.ts';
import { useBusy } from '../useSetting.ts';

export function MissingFilesBlock() {
  const { t } = useI18n();
  const [isPurging, whilePurging] = useBusy();

  async function cleanUp(): Promise<void> {
    const isWanted = await showConfirm({
      text: (t) => t('app.settings.data.cleanupConfirm'),
      note: (t) => t('app.settings.data.cleanupNote'),
      action: 'app.settings.data.cleanup',
      isIrreversible: true,
    });
    if (!isWanted) return;
    const { scanWarnings: earlier } = useFileStore.getState();
    const removed = await whilePurging(window.vexaAPI.purgeMissingFiles());
    const { scanWarnings, removeFiles } = useFileStore.getState();
    if (removed.length > 0) removeFiles(removed);
    // A root that could not be verified is spared with a warning. It may well have missing files.
    const spared = scanWarnings.filter((warning) => !earlier.includes(warning));
    await showAlert({ text: (t) => describeOutcome(removed.length, spared, t) });
  }

  return (
    <SettingBlock title={t('app.settings.section.data')}>
      <SettingAction
        title={t(isPurging ? 'app.common.scanning' : 'app.settings.data.cleanup')}
        help={t('app.settings.data.cleanupHelp')}
        tone="warning"
        disabled={isPurging}
        onClick={() => inBackground(cleanUp())}
      />
    </SettingBlock>
  );
}

function describeOutcome(count: number, spared: readonly ScanWarning[], t: Translate): string {
  const lines = spared.map(({ folderPath }) => `${nameOf(folderPath)}: ${t('scan.dataPreserved')}`);
  if (count > 0) lines.unshift(t('app.settings.data.cleanupDone', { count }));
  return lines.join('\n') || t('app.settings.data.noMissingFiles');
}
