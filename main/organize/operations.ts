import { handle, listen, type Page, sendTo } from '../../bridge/main/index.ts';
import { getCurrentMainMessages } from '../i18n/index.ts';
import { beforeThumbnails } from '../pictures/index.ts';
import { rescheduleOrganizeAutoImport } from './autoImport.ts';
import { applyImport, loadImportSettings, previewImport, saveImportSettings } from './cardImport.ts';
import { finishMoves } from './carryRecords.ts';
import { applyOrganize, previewOrganize } from './organize.ts';
import { loadOrganizeSettings, saveOrganizeSettings } from './settings.ts';

/** Lets the user choose one folder in the system's dialog; null when it was cancelled. */
type ChooseFolder = (title: string) => Promise<string | null>;

/** Also finishes the moves that the last run has noted, and starts the timer of the automatic import. */
export function registerOrganizeIPC(chooseFolder: ChooseFolder): void {
  void finishMoves().catch((error) => console.error('[organize]', error));
  handle('organizeGetSettings', loadOrganizeSettings);
  handle('organizeSaveSettings', (_sender, settings) => {
    const saved = saveOrganizeSettings(settings);
    if (saved.ok) rescheduleOrganizeAutoImport();
    return saved;
  });
  handle('organizeSelectFolder', (_sender, title) =>
    chooseFolder(title || getCurrentMainMessages().dialog.chooseFolder),
  );
  handle('organizePreview', (sender, options) => previewOrganize(options, { signal: beginPreview(sender) }));
  handle('organizeApply', (sender, items) => applyOrganize(items, progressTo(sender)));
  listen('transferCancelPreview', (sender) => previews.get(sender)?.abort());
  rescheduleOrganizeAutoImport();
}

export function registerImportIPC(chooseCardFolder: ChooseFolder): void {
  handle('importGetSettings', loadImportSettings);
  handle('importSaveSettings', (_sender, settings) => saveImportSettings(settings));
  handle('importSelectSourceFolder', (_sender, title) =>
    chooseCardFolder(title || getCurrentMainMessages().import.chooseSourceFolder),
  );
  handle('importPreview', (sender, options) =>
    beforeThumbnails(options.sourceFolder ?? '', () => previewImport(options, beginPreview(sender))),
  );
  handle('importApply', (sender, items) => applyImport(items, progressTo(sender)));
}

const previews = new WeakMap<Page, AbortController>();

/**
 * Answers a signal that ends the previews of a window, once its dialog closes or other folders are chosen there. While
 * files are being fetched from a cloud, the dialog asks for one plan after another. These share the signal, so that a
 * new plan doesn't stop the fetching.
 */
function beginPreview(page: Page): AbortSignal {
  const known = previews.get(page);
  if (known && !known.signal.aborted) return known.signal;
  const preview = new AbortController();
  previews.set(page, preview);
  return preview.signal;
}

const progressTo = (page: Page) => (share: number) => sendTo(page, 'onTransferProgress', share);
