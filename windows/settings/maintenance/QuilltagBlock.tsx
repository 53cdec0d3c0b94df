import { showAlert } from '../../dialogs/index.ts';
import { useI18n } from '../../i18n/index.ts';
import { inBackground } from '../../state/index.ts';
import { SettingAction, SettingBlock } from '../../ui/index.ts';

export function QuilltagBlock() {
  const { t } = useI18n();
  return (
    <SettingBlock title="Quilltag" isWide>
      <SettingAction
        title={t('app.settings.tools.quilltagExport')}
        help={t('app.settings.tools.quilltagExportHelp')}
        onClick={() => inBackground(exportQuilltag())}
      />
    </SettingBlock>
  );
}

async function exportQuilltag(): Promise<void> {
  const { success, count } = await window.vexaAPI.exportQuilltag();
  if (success) await showAlert({ text: (t) => t('app.settings.tools.quilltagExported', { count }) });
}
