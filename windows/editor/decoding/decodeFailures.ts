import { messageOf } from '../../../common/base/errors.ts';
import { isNefPath } from '../../../common/decoding/fileKinds.ts';
import { isUnsupportedNikonRaw } from '../../../common/decoding/rawDecoding.ts';
import { type EditEngine, getAppleRawFallbackLabel } from '../../../common/edit/engine.ts';
import type { DecodeRequest } from '../../edit/index.ts';
import { showRawFailureWarning } from '../../export/index.ts';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';
import { showEditorAlert } from '../session/showEditorAlert.ts';

let warnedPath: string | undefined;

export function forgetWarnings(): void {
  warnedPath = undefined;
}

/** The failures that deserve a dialog. The preview area tells of all others, and of a picture that is only the embedded one. */
export function explainDecodeFailure(
  { engine, sourcePath }: DecodeRequest,
  error: unknown,
  fallback: EditEngine | null,
): void {
  const reason = messageOf(error);
  if (engine === 'apple-raw' && fallback) {
    const rawKind = isNefPath(sourcePath) ? 'NEF' : 'RAW';
    void showEditorAlert((t) =>
      t('edit.alert.appleRawFallback', { rawKind, fallbackLabel: getAppleRawFallbackLabel(fallback) }),
    );
  } else if (fallback === 'nikon-sdk') {
    void showEditorAlert((t) => t('edit.alert.heUnsupported'));
  } else if (reason.startsWith('DNG_SDK_')) {
    void showEditorAlert((t) => t('edit.alert.dngDecodeFailed'));
  } else if (isUnsupportedNikonRaw(reason) && warnedPath !== sourcePath) {
    warnedPath = sourcePath;
    if (!isRemoteEditWorkerWindow()) void showRawFailureWarning([{ filePath: sourcePath, message: reason }]);
  }
}
