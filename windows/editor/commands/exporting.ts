/** Handing stills to the export. The queue reads stored edits, so they are stored first. */
import { uniq } from 'es-toolkit';
import { create } from 'zustand';
import type { ExportSettings } from '../../../common/export/exportSettings.ts';
import { canUseNativeHeif422Export, canUseNativeHeifExport } from '../../../common/export/platformGates.ts';
import { lastExportSettings, persistExportSettings, readStoredExportSettings } from '../../export/index.ts';
import { reportFailure, useFileStore } from '../../state/index.ts';
import { openDialog } from '../session/dialogs.ts';
import { type EditorState, useEditor } from '../session/editorStore.ts';
import { persistCurrentEditStateForExport } from '../session/saving.ts';
import { isHlgSource } from '../session/selectors.ts';

/** Whether a quick export is being handed over. */
export const useIsExporting = create<boolean>(() => false);

const canExport10bitHeif = (state: EditorState) =>
  canUseNativeHeifExport() && (!isHlgSource(state) || canUseNativeHeif422Export());

export const openExportDialog = (targets: readonly string[]) =>
  openDialog({ kind: 'export', targets: uniq(targets) });

/** Answers whether the stills were queued. When the edit of one can't be stored, none of them is. */
export async function queueExportTargets(
  targets: readonly string[],
  settings: ExportSettings | null = lastExportSettings(),
): Promise<boolean> {
  if (targets.length === 0) return false;
  const filePaths = uniq(targets);
  const areStored = await Promise.all(filePaths.map(persistCurrentEditStateForExport));
  if (!areStored.every(Boolean)) return false;
  useFileStore.getState().enqueueExport(filePaths, settings);
  return true;
}

/** Exports with the settings of the last export. While those name no folder, the dialog asks for one. */
export async function handleQuickExport(targets: readonly string[]): Promise<void> {
  const options = { allowHeif: canExport10bitHeif(useEditor.getState()) };
  const settings = readStoredExportSettings(options);
  if (settings.target === 'folder' && !settings.outputDir) return openExportDialog(targets);

  useIsExporting.setState(true, true);
  try {
    await persistExportSettings(settings, { ...options, base: settings });
    await queueExportTargets(targets, settings);
  } catch (error) {
    console.error('[Quick Export] failed:', error);
    reportFailure(error);
  } finally {
    useIsExporting.setState(false, true);
  }
}
