/*
 * Shows the export dialog for a list of files and carries out its confirmation. `useExportChoices`
 * holds the settings and `ExportFields` edits them. On confirming, the settings are stored first,
 * then handed with the paths to `onConfirm`, which by default queues them. Only a result of true
 * closes the dialog.
 */
import { useState } from 'react';
import type { EditEngine } from '../../../common/edit/engine.ts';
import type { ExportSettings } from '../../../common/export/exportSettings.ts';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { Button, Dialog, tooltipWhenCut } from '../../ui/index.ts';
import { basenameFromAnyPath, shownPathOf } from '../item/naming.ts';
import { ExportFields } from './ExportFields.tsx';
import styles from './ExportModal.module.css';
import { HdrLine } from './HdrLine.tsx';
import { useExportChoices } from './useExportChoices.ts';

interface ExportModalProps {
  /** Display paths. */
  filePaths: readonly string[];
  onClose: () => void;
  /** The editor's engine, which may not be stored yet. */
  editMode?: EditEngine;
  /**
   * Called in place of queuing the files, once the settings are stored. When it resolves to false, the dialog stays
   * open.
   */
  onConfirm?: (filePaths: readonly string[], settings: ExportSettings) => Promise<boolean>;
}

/**
 * A longer list is left out whole, not cut; the title still gives the count.
 */
const MAX_LISTED_FILES = 8;

/** Queues the files with their settings: while they wait, the dialog may store other settings for the next files. */
async function enqueue(filePaths: readonly string[], settings: ExportSettings): Promise<boolean> {
  useFileStore.getState().enqueueExport(filePaths, settings);
  // Queued is enough to close the dialog; the export itself isn't awaited.
  return true;
}

export function ExportModal({ filePaths, onClose, editMode, onConfirm = enqueue }: ExportModalProps) {
  const { t } = useI18n();
  const choices = useExportChoices();
  const [isBusy, setIsBusy] = useState(false);
  // A folder export needs `outputDir`, so the primary button stays disabled without one. The
  // photos app needs none.
  const { target, outputDir, format } = choices.settings;
  const count = filePaths.length;
  // Undefined for several files, which therefore get no `HdrLine`.
  const onlyPath = count === 1 ? filePaths[0] : undefined;

  async function confirm(): Promise<void> {
    // Disables the button, so that a second click can't queue the files again.
    setIsBusy(true);
    try {
      // Use this result, not `choices.settings`: numbers still being typed are committed by
      // `persist`, and this render's settings don't have them yet.
      const settings = await choices.persist();
      if (await onConfirm(filePaths, settings)) onClose();
    } catch (error) {
      // A rejection of either step ends here, with the dialog still open and the choices kept.
      console.error('[ExportModal] failed to persist export settings:', error);
    } finally {
      setIsBusy(false);
    }
  }

  return (
    <Dialog
      title={t('export.title', { count })}
      closeLabel={t('common.close')}
      onClose={onClose}
      closesOutside
      actions={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" disabled={isBusy || (target === 'folder' && !outputDir)} onClick={confirm}>
            {isBusy ? t('export.queuing') : t('export.action', { count })}
          </Button>
        </>
      }
    >
      <div className={styles.content}>
        <ExportFields
          choices={choices}
          formatNote={
            onlyPath && <HdrLine key={onlyPath} filePath={onlyPath} editMode={editMode} format={format} />
          }
        />
        {count <= MAX_LISTED_FILES && (
          <ul className={styles.files}>
            {filePaths.map((filePath) => (
              <li key={filePath} {...tooltipWhenCut}>
                {basenameFromAnyPath(shownPathOf(filePath))}
              </li>
            ))}
          </ul>
        )}
      </div>
    </Dialog>
  );
}
