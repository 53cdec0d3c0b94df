import { nameOf } from '../../common/base/paths.ts';
import { isUnsupportedNikonRaw } from '../../common/decoding/rawDecoding.ts';
import { isHlgHeifIncompatibleEdits } from '../../common/export/hlgHeif.ts';
import { plainReason, rawFailureTexts } from '../i18n/index.ts';

export interface FileFailure {
  /** Empty when no file is to blame. */
  filePath: string;
  message: string;
}

interface WarningOptions {
  /** Whether exports have failed. Otherwise it was the editor that could not open the file. */
  exportFailure?: boolean;
  allowRetry?: boolean;
}

const MAX_LISTED = 5;

/** Answers whether the user wants to retry. That is not offered when the Nikon SDK can't open one of the files. */
export async function showRawFailureWarning(
  failures: readonly FileFailure[],
  { exportFailure = false, allowRetry = true }: WarningOptions = {},
): Promise<boolean> {
  const texts = rawFailureTexts();
  const isUnsupported = failures.some(({ message }) => isUnsupportedNikonRaw(message));
  const offersRetry = exportFailure && allowRetry && !isUnsupported;
  const paragraphs = [listOf(failures), isUnsupported && texts.guidance, exportFailure && texts.selected];
  const buttons = [texts.close, isUnsupported && texts.help, offersRetry && texts.retry];

  const pressed = await window.vexaAPI.exportShowFailure({
    message: exportFailure ? texts.failed : texts.title,
    detail: paragraphs.filter((text) => text !== false).join('\n\n'),
    buttons: buttons.filter((text) => text !== false),
    sdkHelp: isUnsupported,
  });
  return offersRetry && pressed === 1;
}

function listOf(failures: readonly FileFailure[]): string {
  const lines = failures
    .slice(0, MAX_LISTED)
    .map(({ filePath, message }) => `${nameOf(filePath)}: ${explain(message)}`)
    .join('\n\n');
  return failures.length > MAX_LISTED ? `${lines}\n… (+${failures.length - MAX_LISTED})` : lines;
}

function explain(message: string): string {
  if (isUnsupportedNikonRaw(message)) return rawFailureTexts().unsupported;
  return isHlgHeifIncompatibleEdits(message) ? rawFailureTexts().hlgIncompatible : plainReason(message);
}
