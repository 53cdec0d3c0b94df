/*
 * Lists the entries of SECTIONS, with a button for each license text. A press only hands a title
 * and a file id to `shown` in the modal, which then mounts LicenseDialog beside the list. Closing
 * that dialog clears `shown` and leaves the list open, whereas closing the list goes to the caller
 * through `onClose`.
 */
import { useState } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { Button, Dialog, SettingBlock, SettingHelp, SettingLine } from '../../ui/index.ts';
import styles from './Acknowledgements.module.css';
import { type AcknowledgementEntry, SECTIONS } from './entries.ts';
import { LicenseDialog, type ShownLicense } from './LicenseDialog.tsx';

/** The software of others that the application is made with. */
export function AcknowledgementsModal({ onClose }: { onClose: () => void }) {
  const { t } = useI18n();
  // Undefined means that no text is open, and there is at most one at a time. The NOTICE button
  // sets no note, so its dialog shows the text without one.
  const [shown, setShown] = useState<ShownLicense>();
  return (
    <>
      <Dialog title={t('ack.title')} closeLabel={t('common.close')} onClose={onClose} closesOutside>
        <div className={styles.list}>
          <div className={styles.line}>
            <p className={styles.intro}>{t('ack.intro')}</p>
            <Button onClick={() => setShown({ title: t('ack.noticeTitle'), fileId: 'NOTICE' })}>
              {t('ack.viewNotice')}
            </Button>
          </div>
          {SECTIONS.map(({ titleKey, entries }) => (
            <section key={titleKey} className={styles.section}>
              <h3 className={styles.heading}>{t(titleKey)}</h3>
              {entries.map((entry) => (
                <Entry key={entry.name} entry={entry} onShow={setShown} />
              ))}
            </section>
          ))}
          <SettingHelp>LGPL: {t('ack.platformDetails')}</SettingHelp>
        </div>
      </Dialog>
      {shown && <LicenseDialog {...shown} onClose={() => setShown(undefined)} />}
    </>
  );
}

/**
 * Each button makes its title from the entry and the license, such as "FFmpeg — LGPL v2.1", and
 * passes the entry's note along. The file id is the key, so an entry mustn't list the same file
 * twice.
 */
function Entry({ entry, onShow }: { entry: AcknowledgementEntry; onShow: (license: ShownLicense) => void }) {
  const { name, licenseLabel, url, licenses, note } = entry;
  return (
    <SettingBlock>
      <div className={styles.line} lang="en">
        <div className={styles.names}>
          <strong>{name}</strong>
          <small>{licenseLabel}</small>
          <a href={url} target="_blank" rel="noreferrer">
            {url}
          </a>
        </div>
        <SettingLine>
          {licenses.map(({ label, fileId }) => (
            <Button key={fileId} onClick={() => onShow({ title: `${name} — ${label}`, fileId, note })}>
              {label}
            </Button>
          ))}
        </SettingLine>
      </div>
      <SettingHelp>{note}</SettingHelp>
    </SettingBlock>
  );
}
