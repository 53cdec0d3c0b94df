import { keyBy } from 'es-toolkit';
import type { ImportOptions } from '../../bridge/contract/cardImport.ts';
import type { Outcome } from '../../common/base/outcome.ts';
import { isSameVersion } from '../../common/library/sameSourceVersion.ts';
import {
  type ImportSettings,
  summarize,
  type TransferItem,
  type TransferPreview,
  type TransferResult,
} from '../../common/organize/transfer.ts';
import { shareWithNewCopies } from '../folders/index.ts';
import { getCurrentMainMessages } from '../i18n/index.ts';
import {
  getFileEntries,
  getFileLuts,
  getSetting,
  isMarked,
  rootOf,
  type SeenFile,
  setSetting,
} from '../store/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { pathExists, readDirectoryDeviceId } from '../volumes/index.ts';
import { applyTransfer, type ReportProgress } from './applyTransfer.ts';
import { notAvailable } from './destinations.ts';
import { nothingPlanned, type PlannedFiles, planFiles } from './planFiles.ts';
import { enumerateSourceFiles } from './sourceFiles.ts';
import type { FindRefusal, ItemOutcome } from './transferItem.ts';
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

/** The card stays as it is. What the user has done with its photos comes along to the copies. */
export function applyImport(
  items: readonly TransferItem[],
  reportProgress?: ReportProgress,
): Promise<TransferResult> {
  return applyTransfer(items, refuseMoves, reportProgress, (outcomes) =>
    // The card keeps its marks, so a failure here must not cost the import its report.
    shareMarks(items, outcomes).catch((error) => console.error('[import]', error)),
  );
}

async function shareMarks(items: readonly TransferItem[], outcomes: readonly ItemOutcome[]): Promise<void> {
  const listed = keyBy(getFileEntries(items.map(({ sourcePath }) => sourcePath)), ({ filePath }) => filePath);
  const fileLuts = getFileLuts();
  const copies = new Map<string, SeenFile>();
  for (const [index, { sourcePath, size, sourceMtimeMs }] of items.entries()) {
    const [original, filePath] = [listed[sourcePath], outcomes[index]?.copyPath];
    if (!original || !filePath || !(isMarked(sourcePath) || sourcePath in fileLuts)) continue;
    const copy = { filePath, fileSize: size, mtime: sourceMtimeMs };
    // On a card that was erased and filled anew, the marks may still be those of an earlier photo of the name.
    if (isSameVersion(original, copy)) copies.set(sourcePath, copy);
  }
  await shareWithNewCopies(copies);
}

const refuseMoves: FindRefusal = (_item, { channel }) =>
  channel === 'local' ? null : 'An import only copies files';
