/*
 * Shows the tag editor in a dialog. The draft lives in the editor's state, so unsaved changes are
 * lost once the dialog is unmounted.
 */
import { useI18n } from '../../../i18n/index.ts';
import { Dialog } from '../../../ui/index.ts';
import { CustomTagSettingsEditor } from './CustomTagSettingsEditor.tsx';
import styles from './TagSettingsDialog.module.css';

export function TagSettingsDialog({ onClose }: { onClose: () => void }) {
  const { t } = useI18n();
  return (
    <Dialog title={t('customTags.title')} closeLabel={t('common.close')} onClose={onClose}>
      <div className={styles.content}>
        <CustomTagSettingsEditor />
      </div>
    </Dialog>
  );
}
