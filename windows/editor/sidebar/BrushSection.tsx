import { useI18n } from '../../i18n/index.ts';
import { BrushRepairEditor } from '../brush/BrushRepairEditor.tsx';
import { toggleBrushSection } from '../brush/brushActions.ts';
import { useEditor } from '../session/editorStore.ts';
import { isDevelopedAsHlg } from '../session/selectors.ts';
import { StoredSection } from './StoredSection.tsx';

export function BrushSection() {
  const { t } = useI18n();
  if (useEditor(isDevelopedAsHlg)) return null;
  return (
    <StoredSection name="brushRepair" title={t('edit.brushRepair')} onToggle={toggleBrushSection}>
      <BrushRepairEditor />
    </StoredSection>
  );
}
