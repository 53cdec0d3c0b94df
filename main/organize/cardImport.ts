import type { ImportOptions } from '../../bridge/contract/cardImport.ts';
import type { Outcome } from '../../common/base/outcome.ts';
import {
  type ImportSettings,
  summarize,
  type TransferItem,
  type TransferPreview,
  type TransferResult,
} from '../../common/organize/transfer.ts';
import { getCurrentMainMessages } from '../i18n/index.ts';
import { getSetting, rootOf, setSetting } from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { pathExists, readDirectoryDeviceId } from '../volumes/index.ts';
import { applyTransfer, type ReportProgress } from './applyTransfer.ts';
import { notAvailable } from './destinations.ts';
import { nothingPlanned, type PlannedFiles, planFiles } from './planFiles.ts';
import { enumerateSourceFiles } from './sourceFiles.ts';
import type { FindRefusal } from './transferItem.ts';
import { validateRegisteredDest } from './validateDestination.ts';

const KEY_IMPORT_DEST = 'importDestFolder';

export const loadImportSettings = (): ImportSettings => ({ destFolder: getSetting(KEY_IMPORT_DEST) ?? '' });

export function saveImportSettings({ destFolder }: ImportSettings): Outcome {
  const allowed = validateRegisteredDest(destFolder);
  if (allowed.ok) setSetting(KEY_IMPORT_DEST, destFolder);
  return allowed;
}

/** Plans the copying of a card's files, from all its folders, into a folder of the library. */
export async function previewImport(options: ImportOptions, signal?: AbortSignal): Promise<TransferPreview> {
  const { items, errors, pendingPaths } = await planCard(options, signal);
  const summary = {
    local: summarize(items, 'local'),
    totalFiles: items.length,
    pendingLocalFiles: pendingPaths.length,
    isOnSourceDisk: items.length > 0 && staysOnCard(options),
  };
  return { items, summary, pendingPaths, errors };
}

/**
 * Whether the copies would stay on the card itself, which photographers format after an import. The disk that holds our
 * own data is no such card.
 */
function staysOnCard({ sourceFolder = '', destFolder = '' }: ImportOptions): boolean {
  const [source, destination, own] = [sourceFolder, destFolder, userDataFolder()].map(readDirectoryDeviceId);
  return source !== null && source === destination && source !== own;
}

async function planCard(
  { sourceFolder = '', extensions = [], destFolder = '' }: ImportOptions,
  signal?: AbortSignal,
): Promise<PlannedFiles> {
  const messages = getCurrentMainMessages().import;
  if (!sourceFolder) return nothingPlanned(messages.sourceRequired);
  const allowed = validateRegisteredDest(destFolder);
  if (!allowed.ok) return nothingPlanned(allowed.error);
  const root = rootOf(destFolder)?.folderPath;
  if (root && (await pathExists(root)) === false) return nothingPlanned(notAvailable(root));

  const { filePaths, errors } = await enumerateSourceFiles(sourceFolder, extensions, signal);
  if (filePaths.length === 0 && errors.length === 0)
    return nothingPlanned(messages.noFilesFound({ sourceFolder }));
  const targets = [{ channel: 'local', destFolder, failureLabel: 'plan failed' }] as const;
  const planned = await planFiles(filePaths, targets, { signal });
  return { ...planned, errors: [...errors, ...planned.errors] };
}

/** The card stays as it is. */
export function applyImport(
  items: readonly TransferItem[],
  reportProgress?: ReportProgress,
): Promise<TransferResult> {
  return applyTransfer(items, refuseMoves, reportProgress);
}

const refuseMoves: FindRefusal = (_item, { channel }) =>
  channel === 'local' ? null : 'An import only copies files';
