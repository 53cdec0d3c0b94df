/*
 * Shows the iCloud block of the settings and deletes the data stored there once the user has
 * confirmed. A click leads through three steps in order: question, deletion, report. A deletion
 * that answers without `ok` is told in the closing alert, whereas a call that rejects skips the
 * alert and goes to `reportFailure`.
 */
import { useTransition } from 'react';
import type { ICloudDeleteSummary } from '../../bridge/contract/icloud.ts';
import { showAlert, showConfirm } from '../dialogs/index.ts';
import { type Translate, useI18n } from '../i18n/index.ts';
import { reportFailure, useAnswer } from '../state/index.ts';
import { ProgressRing, SettingAction, SettingBlock, SettingHelp } from '../ui/index.ts';

/** There only on a system that has iCloud. */
export function ICloudBlock() {
  const { t } = useI18n();
  // The fallback says unavailable, so the block stays hidden as long as that value stands.
  const [{ available, enabled }] = useAnswer(() => window.vexaAPI.getICloudSync(), {
    available: false,
    enabled: false,
  });
  const [isDeleting, startDeleting] = useTransition();
  // This return has to stay below the hooks, because React needs the same hooks to run on each
  // render.
  if (!available) return null;

  const askAndDelete = async () => {
    // The transition starts after the confirmation, so `isDeleting` covers the deletion but not
    // the time the question is open. Returning the promise keeps it pending until the deletion
    // settles.
    if (await confirmDeletion()) startDeleting(() => deleteICloudData().catch(reportFailure));
  };
  return (
    <SettingBlock title="iCloud" isWide>
      <strong>{t('app.settings.icloud.legacy')}</strong>
      <SettingHelp>{t('app.settings.icloud.legacyHelp')}</SettingHelp>
      <SettingHelp>{t('app.settings.icloud.status', { status: enabled ? 'ON' : 'OFF' })}</SettingHelp>
      <SettingAction
        title={t('app.settings.icloud.delete')}
        help={t('app.settings.icloud.deleteHelp')}
        tone="danger"
        disabled={isDeleting}
        onClick={askAndDelete}
      >
        {isDeleting && <ProgressRing label={t('common.processing')} />}
      </SettingAction>
    </SettingBlock>
  );
}

const confirmDeletion = () =>
  showConfirm({
    text: (t) => `${t('app.settings.icloud.delete')}\n${t('app.settings.icloud.deleteConfirm')}`,
    action: 'common.delete',
    isIrreversible: true,
  });

async function deleteICloudData(): Promise<void> {
  const summary = await window.vexaAPI.deleteICloudData();
  // Not awaited, so the busy state ends with the deletion and doesn't last until the user closes
  // the alert.
  void showAlert({ text: (t) => reportOf(summary, t) });
}

function reportOf(summary: ICloudDeleteSummary, t: Translate): string {
  // `||` rather than `??`, so that an empty error also falls back to the text for an unknown one.
  if (!summary.ok)
    return t('app.settings.icloud.deleteFailed', { error: summary.error || t('app.common.unknownError') });
  return t('app.settings.icloud.deleted', {
    files: summary.deletedFileInfoCount,
    ratings: summary.deletedRatingCount,
    scrub: summary.scrubEntriesDeleted,
    luts: summary.lutEntriesDeleted,
  });
}
