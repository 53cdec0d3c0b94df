import { dialog } from 'electron';
import { getCurrentMainMessages } from '../i18n/index.ts';
import { setSetting, shouldShowInitial300MigrationPrompt } from '../store/index.ts';

let wasAccepted = false;

/** Asks before a library of an old version is migrated; answers 'quit' when the user declines. */
export async function confirmInitial300Migration(): Promise<'quit' | undefined> {
  if (!shouldShowInitial300MigrationPrompt()) return;
  const text = getCurrentMainMessages();
  const { response } = await dialog.showMessageBox({
    type: 'question',
    buttons: [text.migrationButton, text.quit],
    defaultId: 0,
    cancelId: 1,
    noLink: true,
    title: text.migrationTitle,
    message: text.migrationMessage,
    detail: text.migrationDetail,
  });
  wasAccepted = response === 0;
  return wasAccepted ? undefined : 'quit';
}

/** Stored only once the library has been migrated: after a failure the question comes again. */
export function rememberMigration(): void {
  if (wasAccepted) setSetting('initial300MigrationAccepted', 'true');
}
