import path from 'node:path';
import type { ExportSource } from '../../common/export/exportFile.ts';
import { exists } from '../files/index.ts';
import { getCurrentMainMessages } from '../i18n/index.ts';
import { identifyExport } from './exportedPhoto.ts';
import type { ExportHost } from './exportHost.ts';
import type { ExportRun } from './exportRun.ts';

/** "create" when nothing lies there: then nothing may be replaced that appears meanwhile. */
export type OverwriteDecision = 'create' | 'replace' | 'skip' | 'cancel';

/** In the order of the buttons. */
const ANSWERS = ['replace', 'skip', 'replaceAll', 'skipAll', 'cancel'] as const;

/** Asks the user about an existing file, unless an earlier answer of this run covers it. */
export async function ensureExportOverwriteAllowed(
  host: ExportHost,
  run: ExportRun,
  savePath: string,
  source: ExportSource,
): Promise<OverwriteDecision> {
  if (!(await exists(savePath))) return 'create';
  if (run.overwritePolicy === 'skipAll') return 'skip';
  const existing = await identifyExport(savePath, source);
  const isCovered = existing === 'same photo' || (existing === 'undated' && run.replacesUndated);
  if (run.overwritePolicy === 'replaceAll' && isCovered) return 'replace';

  // Under the name of a RAW file's export may lie the camera's own JPEG.
  const answer = await askAboutFile(host, savePath, existing !== 'not our export');
  if (answer !== 'replaceAll' && answer !== 'skipAll') return answer;
  run.overwritePolicy = answer;
  run.replacesUndated ||= existing === 'undated';
  return answer === 'replaceAll' ? 'replace' : 'skip';
}

async function askAboutFile(host: ExportHost, filePath: string, isOurs: boolean) {
  const text = getCurrentMainMessages().export;
  const button = await host.ask({
    type: 'question',
    title: text.fileExistsTitle,
    message: text.fileExistsMessage({ fileName: path.basename(filePath) }),
    detail: isOurs ? text.replacePrompt : `${text.mayBeOriginal}\n\n${text.replacePrompt}`,
    buttons: ANSWERS.map((answer) => text[answer]),
    defaultId: ANSWERS.indexOf('skip'),
    cancelId: ANSWERS.indexOf('cancel'),
  });
  return ANSWERS[button ?? -1] ?? 'cancel';
}
