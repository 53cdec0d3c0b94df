// One run at a time takes the items that wait when it begins. Those that come later form the next run.

import { messageOf } from '../../../common/base/errors.ts';
import { DEFAULT_RAW_SETTINGS } from '../../../common/decoding/rawSettings.ts';
import { engineOffersOf } from '../../../common/edit/engine.ts';
import { type ExportSettings, mergeExportSettings } from '../../../common/export/exportSettings.ts';
import { type ExportQueueItem, inBackground, rescanFolders, useFileStore } from '../../state/index.ts';
import { runQueuedExport } from '../item/exportItem.ts';
import { dropPictureAhead } from '../item/pictureAhead.ts';
import type { ExportRun } from '../item/plan.ts';
import { persistExportSettings, readStoredExportSettings } from '../storedSettings.ts';
import {
  type RunReport,
  requeueExportFailures,
  showEmbeddedJpegNotice,
  warnOfFailures,
} from './runReport.ts';
import { forgetUnfinished, noteUnfinished } from './unfinishedExports.ts';

let exportQueueRunning = false;

/** Called after every change of the store, so it must cost nothing while a run is under way. */
export function ensureExportQueueProcessing(): void {
  if (exportQueueRunning || useFileStore.getState().exportQueue.length === 0) return;
  exportQueueRunning = true;
  const report: RunReport = { failures: [], fromEmbeddedJpeg: [] };
  inBackground(
    processExportQueue(report)
      .catch((error) => abandonRun(error, report))
      .finally(() => {
        showEmbeddedJpegNotice(report.fromEmbeddedJpeg);
        exportQueueRunning = false;
        ensureExportQueueProcessing();
      }),
  );
}

async function processExportQueue(report: RunReport): Promise<void> {
  const { setExportQueueProcessing, setExportQueueProgress, clearExportQueue } = useFileStore.getState();
  setExportQueueProcessing(true);
  setExportQueueProgress(null);
  const end = await exportItems(report).finally(() => {
    forgetUnfinished();
    dropPictureAhead();
    window.vexaAPI.editmodePrefetchDecode('export', null);
  });
  const wantsRetry = await warnOfFailures(report.failures);

  if (end === 'cancelled') clearExportQueue();
  // Queued again before the run ends, since a closing window waits only until nothing is left.
  if (wantsRetry) requeueExportFailures(report.failures);
  else listReplacements(report);
  setExportQueueProcessing(false);
  setExportQueueProgress(null);
}

/**
 * Photos that others have replaced were refused, and have left the grid. The others are listed once nothing waits any more:
 * they would be exported in place of the photos that were queued.
 */
function listReplacements({ failures }: RunReport): void {
  const { currentFolders, exportQueue, filePathIndex, resolveVariantSourcePath } = useFileStore.getState();
  const haveLeft = failures.some(({ filePath }) => !filePathIndex.has(resolveVariantSourcePath(filePath)));
  if (haveLeft && exportQueue.length === 0) rescanFolders(currentFolders);
}

async function exportItems(report: RunReport): Promise<'finished' | 'cancelled'> {
  const run = await beginRun();
  const { exportQueue, dequeueExport, setExportQueueProgress } = useFileStore.getState();
  const total = exportQueue.length;
  let defaults = readStoredExportSettings();

  for (let current = 1; current <= total; current++) {
    if (useFileStore.getState().exportQueueCancelled) return 'cancelled';
    const [item] = useFileStore.getState().exportQueue;
    if (!item) break;
    noteUnfinished(report.failures);
    // The item stays in the queue meanwhile, so that it is reported with the others should this fail.
    const settings = await withDestination(mergeExportSettings(item.settingsOverride, { base: defaults }));
    if (!settings) return 'cancelled';
    if (!item.settingsOverride) defaults = settings;

    dequeueExport();
    setExportQueueProgress({ current, total });
    if ((await exportItem(item, settings, run, report)) === 'cancelled') return 'cancelled';
  }
  return 'finished';
}

async function beginRun(): Promise<ExportRun> {
  const { vexaAPI } = window;
  const [runId, rawSettings, installed] = await Promise.all([
    vexaAPI.exportResetOverwritePolicy(),
    vexaAPI.rawGetSettings().catch(() => DEFAULT_RAW_SETTINGS),
    vexaAPI.editmodeInstalledEngines(),
  ]);
  return { runId, rawSettings, offers: engineOffersOf(installed) };
}

/** Asks for a folder where none is set, and stores it. Null when the user chooses none. */
async function withDestination(settings: ExportSettings): Promise<ExportSettings | null> {
  if (settings.target !== 'folder' || settings.outputDir) return settings;
  const outputDir = await window.vexaAPI.exportChooseOutputDir();
  return outputDir ? persistExportSettings({ outputDir }, { base: settings }) : null;
}

/** A failure goes into the report, and the run goes on. */
async function exportItem(
  item: ExportQueueItem,
  settings: ExportSettings,
  run: ExportRun,
  report: RunReport,
) {
  const { filePath } = item;
  try {
    const following = useFileStore
      .getState()
      .exportQueue.slice(0, 2)
      .map((each) => each.filePath);
    const { result, isFromEmbeddedJpeg } = await runQueuedExport(filePath, settings, run, following);
    if (result === 'done' && isFromEmbeddedJpeg) report.fromEmbeddedJpeg.push(filePath);
    return result;
  } catch (error) {
    console.error(`[ExportQueue] failed for ${filePath}:`, error);
    report.failures.push({ ...item, message: messageOf(error) });
    return 'failed';
  }
}

/** After an error that no item is to blame for, all that still wait have failed too. */
async function abandonRun(error: unknown, report: RunReport): Promise<void> {
  console.error('[ExportQueue] processor failed:', error);
  const { exportQueue, clearExportQueue } = useFileStore.getState();
  const pending = exportQueue.length > 0 ? exportQueue : [{ filePath: '', settingsOverride: null }];
  clearExportQueue();
  const abandoned = pending.map((item) => ({ ...item, message: String(error) }));
  await warnOfFailures([...report.failures, ...abandoned], { allowRetry: false });
}
