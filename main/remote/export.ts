import { mainPage, sendTo } from '../../bridge/main/index.ts';
import type { UnknownRecord } from '../../common/base/json.ts';
import type { Outcome } from '../../common/base/outcome.ts';
import { saveWorkerEdits } from './editing/worker.ts';
import { resolveRemoteFilePathsFromIds } from './listing/fileIds.ts';
import { broadcastRemoteJson, type Phone } from './phones.ts';
import { readRemoteExportSettings } from './settings.ts';

/** The worker may have to develop a RAW file before it can carry out what the phone has asked for. */
const SAVING_LIMIT_MS = 30_000;

let openQuestion: string | null = null;

/**
 * Tells phones that an export waits for an answer at the desk, which may be in another room. Null when it is answered.
 */
export function tellPhonesOfQuestion(question: string | null): void {
  openQuestion = question;
  broadcastRemoteJson({ type: 'export-question', question });
}

/** For a phone that connects while the question is open. */
export const tellOfOpenQuestion = (phone: Phone) =>
  openQuestion && phone.send({ type: 'export-question', question: openQuestion });

/** Hands the files to the main window's export queue, once what phones have edited in them is stored. */
export async function queueRemoteExport(body: UnknownRecord): Promise<Outcome<{ ok: true; count: number }>> {
  const files = await resolveRemoteFilePathsFromIds(body.fileIds);
  if (!files.ok) return files;
  const settings = readRemoteExportSettings();
  if (settings.target === 'folder' && !settings.outputDir)
    return { ok: false, error: 'Set Remote export folder on PC first' };

  const { filePaths } = files;
  if (!(await saveWorkerEdits(filePaths, SAVING_LIMIT_MS)))
    return { ok: false, error: 'The edit is still being saved on PC; try again' };

  const page = mainPage();
  if (!page) return { ok: false, error: 'Open the main window on PC first' };
  sendTo(page, 'onExportEnqueueFromSecondary', { filePaths, settings });
  broadcastRemoteJson({ type: 'export-queued', count: filePaths.length });
  return { ok: true, count: filePaths.length };
}
