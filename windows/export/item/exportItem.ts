// One still, from its source file and its stored edit to the finished file.
import type { ExportDestination } from '../../../common/export/exportFile.ts';
import type { ExportSettings } from '../../../common/export/exportSettings.ts';
import { HLG_HEIF_INCOMPATIBLE_EDITS } from '../../../common/export/hlgHeif.ts';
import { decodeOrderOf, developStill, type StillPicture } from '../../edit/index.ts';
import { useFileStore } from '../../state/index.ts';
import { hasHlgHeifIncompatibleEdits } from './hlg.ts';
import { resolveExportSavePath } from './naming.ts';
import { saveNikonHlgHeif } from './nikonHlgHeif.ts';
import { loadPictureAhead, releasePicture, takePicture } from './pictureAhead.ts';
import { type ExportPlan, type ExportRun, planExport, readStoredStill } from './plan.ts';
import { type ExportItemResult, finishSave, savePicture } from './savePicture.ts';

export interface ExportedItem {
  result: ExportItemResult;
  /** No engine could develop the RAW file. */
  isFromEmbeddedJpeg?: boolean;
}

/**
 * Exports one still; stills are named by their display paths. Meanwhile the first of the `following` stills is loaded
 * into the window, and the second is decoded. Throws when the export fails.
 */
export async function runQueuedExport(
  filePath: string,
  settings: ExportSettings,
  run: ExportRun,
  following: readonly string[] = [],
): Promise<ExportedItem> {
  const { vexaAPI } = window;
  if (!(await saveOpenEdit(filePath)))
    throw new Error('The live Edit window could not save its latest changes before export.');
  await vexaAPI.exportAssertNotReplaced(useFileStore.getState().resolveVariantSourcePath(filePath));
  const plan = planExport(await readStoredStill(filePath), settings, run);
  if (plan.isNikonHlgHeif && hasHlgHeifIncompatibleEdits(plan.edit))
    throw new Error(HLG_HEIF_INCOMPATIBLE_EDITS);

  const label = useFileStore.getState().getEditVariantForDisplayPath(filePath)?.label;
  const savePath = await resolveExportSavePath(plan.sourcePath, plan.settings, label);
  const destination = { runId: run.runId, savePath, originalPath: plan.sourcePath };
  if (await vexaAPI.exportSkipsAlready(destination)) return { result: 'skipped' };
  if (plan.isNikonHlgHeif)
    return { result: await finishSave(await saveNikonHlgHeif(plan, savePath), destination, plan.settings) };

  const picture = takePicture(plan);
  // Each order to decode a still ahead replaces the previous one, which may be that for this still. So the next order
  // must come after this still's own decode was asked for.
  void prepareFollowing(following, picture, settings, run);
  return developAndSave(plan, destination, await picture);
}

/** Saves the still's edit where it is open: in this window's editor, and in that of the preview window. */
async function saveOpenEdit(filePath: string): Promise<boolean> {
  const isShownHere = useFileStore.getState().stillPreviewPath === filePath;
  const isSaved = isShownHere ? ((await globalThis.__kivomaFlushEditForExport?.()) ?? true) : true;
  return isSaved && window.vexaAPI.previewFlushEditBeforeExport(filePath);
}

async function developAndSave(
  plan: ExportPlan,
  destination: ExportDestination,
  picture: StillPicture,
): Promise<ExportedItem> {
  const { engine, developer } = picture;
  try {
    const cropJson = plan.row?.cropJson ?? null;
    const developed = await developStill(picture, { ...plan, cropJson, purpose: 'export' });
    const sourceEngine = developer?.engine ?? engine;
    const result = await savePicture(developed, { ...destination, sourceEngine }, plan.settings);
    return { result, isFromEmbeddedJpeg: engine === 'jpg' && plan.engine !== 'jpg' };
  } finally {
    releasePicture(picture);
  }
}

async function prepareFollowing(
  [next, afterNext]: readonly string[],
  picture: Promise<StillPicture>,
  settings: ExportSettings,
  run: ExportRun,
): Promise<void> {
  const planOf = async (filePath: string) => planExport(await readStoredStill(filePath), settings, run);
  const orderDecode = (plan: ExportPlan) =>
    window.vexaAPI.editmodePrefetchDecode('export', plan.isNikonHlgHeif ? null : decodeOrderOf(plan));
  try {
    if (!next) return;
    const nextPlan = await planOf(next);
    orderDecode(nextPlan);
    await picture;
    if (!nextPlan.isNikonHlgHeif) await loadPictureAhead(nextPlan);
    if (afterNext) orderDecode(await planOf(afterNext));
  } catch (error) {
    console.warn(`[ExportQueue] ${next} is not decoded ahead:`, error);
  }
}
