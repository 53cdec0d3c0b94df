import path from 'node:path';
import { mainPage } from '../../bridge/main/index.ts';
import { hasPathPrefix } from '../../common/base/paths.ts';
import { isOrganizeConfigured } from '../../common/organize/organizeSettings.ts';
import {
  changedOrganizeDestPaths,
  changedOrganizeSourcePaths,
  type TransferResult,
} from '../../common/organize/transfer.ts';
import { loadMetadataBatchFromMain } from '../metadata/index.ts';
import { scanFoldersDeltaFromMain } from '../scan/index.ts';
import { volumeSystem } from '../volumes/index.ts';
import { applyOrganize, previewOrganize } from './organize.ts';
import type { PlanControl } from './planFiles.ts';
import { loadOrganizeSettings } from './settings.ts';
import { persistedScanFolders } from './validateDestination.ts';

export interface OrganizeRunResult extends TransferResult {
  ok: true;
  /** The number of files that were planned. */
  previewCount: number;
  previewErrors: string[];
  pendingLocalFiles: number;
  scannedFolders: string[];
  /** All planned paths, also those of files that were not written. */
  changedDestPaths: string[];
  /** Why nothing was applied. */
  skippedReason?: 'not-configured' | 'pending-local' | 'empty';
}

const skipped = (skippedReason: OrganizeRunResult['skippedReason']): OrganizeRunResult => ({
  ok: true,
  previewCount: 0,
  previewErrors: [],
  appliedCount: 0,
  skippedCount: 0,
  failedCount: 0,
  deferredCount: 0,
  deferred: [],
  pendingLocalFiles: 0,
  errors: [],
  scannedFolders: [],
  changedDestPaths: [],
  skippedReason,
});

/** Plans and applies the stored settings, and brings the library up to date. Once stopped, it begins no further step. */
export async function runConfiguredOrganizeOnce(control: PlanControl = {}): Promise<OrganizeRunResult> {
  const settings = loadOrganizeSettings();
  if (!isOrganizeConfigured(settings)) return skipped('not-configured');
  const { items, summary, errors: previewErrors } = await previewOrganize(settings, control);
  const { pendingLocalFiles } = summary;
  if (items.length === 0 && pendingLocalFiles > 0) return { ...skipped('pending-local'), pendingLocalFiles };
  if (items.length === 0 && previewErrors.length > 0) return { ...skipped('empty'), previewErrors };

  const result = await applyOrganize(items);
  control.signal?.throwIfAborted();
  const changedDestPaths = changedOrganizeDestPaths(items);
  const changedPaths = [...changedOrganizeSourcePaths(items), ...changedDestPaths];
  const scannedFolders = scanTargetsForChangedPaths(changedPaths, result.appliedCount > 0);
  if (scannedFolders.length > 0) await scanFoldersDeltaFromMain(scannedFolders, mainPage());
  control.signal?.throwIfAborted();
  if (changedDestPaths.length > 0) await loadMetadataBatchFromMain(changedDestPaths);
  const planned = { previewCount: items.length, previewErrors, pendingLocalFiles, changedDestPaths };
  return { ok: true, ...result, ...planned, scannedFolders };
}

/**
 * The registered folders that hold one of the paths. With `orElseAll`, all folders when none seems to: a path can lead
 * into a folder under another name, as through a link.
 */
export function scanTargetsForChangedPaths(changedPaths: readonly string[], orElseAll = false): string[] {
  const roots = persistedScanFolders();
  const holding = roots.filter((root) => changedPaths.some((changed) => isPathInFolder(changed, root)));
  if (holding.length > 0 || !orElseAll || changedPaths.length === 0 || roots.length === 0) return holding;
  console.log(
    '[organize-auto] changed paths did not match registered roots; scanning all registered folders',
  );
  return roots;
}

const isPathInFolder = (filePath: string, folder: string) =>
  hasPathPrefix(normalizePathForCompare(filePath), normalizePathForCompare(folder));

function normalizePathForCompare(anyPath: string): string {
  const ignoresCase = ['win32', 'darwin'].includes(volumeSystem().platform);
  return ignoresCase ? path.resolve(anyPath).toLowerCase() : path.resolve(anyPath);
}
