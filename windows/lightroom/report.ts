import type { LightroomUploadResult } from '../../bridge/contract/lightroom.ts';
import type { Translate } from '../i18n/index.ts';

export function reportOf(result: LightroomUploadResult, t: Translate): string {
  const { success, uploadedCount, skippedCount, failedPaths, waitingPaths, error } = result;
  const skip = skippedCount > 0 ? t('file.duplicateSkip', { count: skippedCount }) : '';
  const sent = t('file.lightroomSent', { count: uploadedCount, skip });
  const failed = t('file.failedCount', { count: failedPaths.length });
  if (success) return sent;
  if (waitingPaths.length > 0)
    return [
      uploadedCount + skippedCount > 0 && sent,
      failedPaths.length > 0 && failed,
      t('file.lightroomWaiting', { count: waitingPaths.length }),
    ]
      .filter(Boolean)
      .join('\n');
  // With the error message alone, users would think that nothing was sent.
  if (uploadedCount > 0) return [sent, failed, error].filter(Boolean).join('\n');
  return t('file.lightroomFailed', { error: error || failed, skip });
}
