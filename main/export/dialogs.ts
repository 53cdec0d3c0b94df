/*
 * Asks the user about an export through the host: what to do after a failure, and where to save.
 * Both functions return the answer to their caller, which acts on it; only the help page is opened
 * here.
 */
import type { Page } from '../../bridge/main/index.ts';
import type { ExportFailureBoxRequest } from '../../common/export/exportFile.ts';
import { getSetting } from '../store/index.ts';
import { type ExportHost, isMac } from './exportHost.ts';

const MAX_MESSAGE_LENGTH = 1000;
const MAX_DETAIL_LENGTH = 12_000;
/**
 * An index into the buttons of the request. Callers that set sdkHelp must therefore put the help
 * button second.
 */
const HELP_BUTTON = 1;
const SDK_HELP_SETTING = 'nikonSdkHelpUrl';
const SDK_HELP_ADDRESS = 'https://sdk.nikonimaging.com/';

const FILE_KINDS = {
  jpg: { name: 'JPEG', extensions: ['jpg'] },
  tiff: { name: 'TIFF', extensions: ['tif', 'tiff'] },
  heif: { name: 'HEIF', extensions: ['heic'] },
};

export async function showFailure(
  host: ExportHost,
  page: Page,
  box: ExportFailureBoxRequest,
): Promise<number> {
  const button = await host.tell(page, {
    type: 'warning',
    message: box.message.slice(0, MAX_MESSAGE_LENGTH),
    detail: box.detail.slice(0, MAX_DETAIL_LENGTH),
    buttons: box.buttons.slice(0, 2),
    defaultId: 0,
    cancelId: 0,
    noLink: true,
  });
  if (box.sdkHelp && button === HELP_BUTTON) {
    // A failure to open the page is only logged, so the caller still learns which button was
    // pressed.
    await host
      .openWebPage(getSetting(SDK_HELP_SETTING) || SDK_HELP_ADDRESS)
      .catch((error) => console.warn('[export] the help page could not be opened:', error));
  }
  return button;
}

export async function chooseSavePath(host: ExportHost, fileName: string, format: keyof typeof FILE_KINDS) {
  // Outside macOS the answer for HEIF is null, and no dialog is opened.
  if (format === 'heif' && !isMac(host)) return null;
  return host.chooseTarget({ fileName, kind: FILE_KINDS[format] });
}
