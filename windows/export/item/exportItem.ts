// One still, from its source file and its stored edit to the finished file.
import type { ExportDestination } from '../../../common/export/exportFile.ts';
import type { ExportSettings } from '../../../common/export/exportSettings.ts';
import { HLG_HEIF_INCOMPATIBLE_EDITS } from '../../../common/export/hlgHeif.ts';
import { decodeOrderOf, developStill } from '../../edit/index.ts';
import { useFileStore } from '../../state/index.ts';
import { hasHlgHeifIncompatibleEdits } from './hlg.ts';
import { resolveExportSavePath } from './naming.ts';
import { saveNikonHlgHeif } from './nikonHlgHeif.ts';
import { type ExportPlan, type ExportRun, planExport, readStoredStill } from './plan.ts';
import { type ExportItemResult, finishSave, savePicture } from './savePicture.ts';
import { loadExportSource } from './source.ts';

export interface ExportedItem {
  result: ExportItemResult;
  /** No engine could develop the RAW file. */
  isFromEmbeddedJpeg?: boolean;
}

/** Takes display paths. The still at `nextPath` is decoded while this one is drawn and written. A failure throws. */
export async function runQueuedExport(
  filePath: string,
  settings: ExportSettings,
  run: ExportRun,
  nextPath?: string,
): Promise<ExportedItem> {
  const { vexaAPI } = window;
  if (!(await saveOpenEdit(filePath)))
    throw new Error('The live Edit window could not save its latest changes before export.');
  const plan = planExport(await readStoredStill(filePath), settings, run);
  if (plan.isNikonHlgHeif && hasHlgHeifIncompatibleEdits(plan.edit))
    throw new Error(HLG_HEIF_INCOMPATIBLE_EDITS);

  const label = useFileStore.getState().getEditVariantForDisplayPath(filePath)?.label;
  const savePath = await resolveExportSavePath(plan.sourcePath, plan.settings, label);
  const destination = { runId: run.runId, savePath, originalPath: plan.sourcePath };
  if (await vexaAPI.exportSkipsAlready(destination)) return { result: 'skipped' };
  if (plan.isNikonHlgHeif)
    return { result: await finishSave(await saveNikonHlgHeif(plan, savePath), destination, plan.settings) };

  const exported = developAndSave(plan, destination);
  // Asked for only after this still's own decode: an order for the next still replaces the last order, by which this
  // still may be under way.
  if (nextPath) void prefetch(nextPath, settings, run);
  return exported;
}

/** Saves the still's edit where it is open: in this window's editor, and in that of the preview window. */
async function saveOpenEdit(filePath: string): Promise<boolean> {
  const isShownHere = useFileStore.getState().stillPreviewPath === filePath;
  const isSaved = isShownHere ? ((await globalThis.__kivomaFlushEditForExport?.()) ?? true) : true;
  return isSaved && window.vexaAPI.previewFlushEditBeforeExport(filePath);
}

async function developAndSave(plan: ExportPlan, destination: ExportDestination): Promise<ExportedItem> {
  const picture = await loadExportSource(plan);
  const { source, engine, developer } = picture;
  try {
    const cropJson = plan.row?.cropJson ?? null;
    const developed = await developStill(picture, { ...plan, cropJson, purpose: 'export' });
    const sourceEngine = developer?.engine ?? engine;
    const result = await savePicture(
      { source, ...developed },
      { ...destination, sourceEngine },
      plan.settings,
    );
    return { result, isFromEmbeddedJpeg: engine === 'jpg' && plan.engine !== 'jpg' };
  } finally {
    // The garbage collector doesn't see how large a bitmap is.
    if ('close' in source) source.close();
  }
}

async function prefetch(filePath: string, settings: ExportSettings, run: ExportRun): Promise<void> {
  try {
    const plan = planExport(await readStoredStill(filePath), settings, run);
    window.vexaAPI.editmodePrefetchDecode('export', plan.isNikonHlgHeif ? null : decodeOrderOf(plan));
  } catch (error) {
    console.warn(`[ExportQueue] ${filePath} is not decoded ahead:`, error);
  }
}
