/*
 * Reads one license text from the main process and shows it in a dialog, below the note if there
 * is one.
 */
import { useI18n } from '../../i18n/index.ts';
import { useAnswer } from '../../state/index.ts';
import { Dialog, SettingHelp, SettingNote } from '../../ui/index.ts';
import styles from './Acknowledgements.module.css';

export interface ShownLicense {
  title: string;
  fileId: string;
  note?: string;
}

export function LicenseDialog({ title, fileId, note, onClose }: ShownLicense & { onClose: () => void }) {
  const { t } = useI18n();
  // Three cases are told apart below: undefined while the answer is awaited, a text with content,
  // and null or an empty text, which counts as a failed load.
  const [text] = useAnswer<string | null | undefined>(
    () => window.vexaAPI.readLicenseText(fileId),
    undefined,
  );
  return (
    <Dialog title={title} closeLabel={t('common.close')} onClose={onClose} closesOutside>
      <div className={styles.license}>
        {note && <SettingHelp>{note}</SettingHelp>}
        {text === undefined && <SettingHelp>{t('common.loading')}</SettingHelp>}
        {text && <pre lang="en">{text}</pre>}
        {text !== undefined && !text && <SettingNote tone="danger">{t('ack.loadFailed')}</SettingNote>}
      </div>
    </Dialog>
  );
}
