import { stat } from 'node:fs/promises';
import { chunk } from 'es-toolkit';
import { broadcastAll } from '../../bridge/main/index.ts';
import type { FileEntry } from '../../common/library/mediaFile.ts';
import { extensionOf, mediaKindOf } from '../../common/library/mediaKinds.ts';
import { sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { inspectFile } from '../containers/index.ts';
import {
  asLibraryUnavailable,
  computeFileHash,
  getFileEntries,
  hasLeftPath,
  isFormerRoot,
  isLeaving,
  type ListedFile,
  readDisplayMemoryBudgetProfile,
  upsertPersistedFile,
  upsertPersistedFiles,
  walCheckpoint,
} from '../store/index.ts';
import { askDisk, isContentHere } from '../volumes/index.ts';
import type { FoundFile } from './knownFiles.ts';

/**
 * Stores the files under their root and broadcasts them, unless the root was removed meanwhile. Returns the paths
 * that could not be stored.
 */
export async function flushScanBatch(files: readonly FoundFile[], root: string): Promise<string[]> {
  if (files.length === 0) return [];
  const found = files.map(entryOf);
  for (const entry of found)
    if (entry.codecType === 'R3D') entry.codecType = await redCodecTypeOf(entry.filePath);
  const entries = await withoutLeftPaths(found);
  if (isFormerRoot(root)) return [];

  const failed = store(
    entries.map((entry) => ({
      ...entry,
      folderPath: root,
      hash: computeFileHash(entry.filePath, entry.fileSize, entry.mtime),
    })),
  );
  walCheckpoint();
  const { scanBatchSize } = readDisplayMemoryBudgetProfile();
  for (const batch of chunk(entries, scanBatchSize)) broadcastAll('onFilesFoundBatch', batch);
  return failed;
}

function entryOf({ filePath, fileName, fileSize, mtime }: FoundFile): FileEntry {
  const extension = extensionOf(fileName);
  const { codecType = '', mediaType = 'movie' } = mediaKindOf(extension) ?? {};
  return { filePath, fileName, fileSize, mtime, extension, codecType, mediaType };
}

/**
 * Leaves out photos that were moved, or went to the trash, after the walk has found them. Listed at their old paths,
 * they could be marked there, and the next photos of their names would get the marks.
 */
async function withoutLeftPaths(found: readonly FileEntry[]): Promise<FileEntry[]> {
  const next = new Set<FileEntry>();
  for (const entry of found) {
    const { filePath } = entry;
    if (hasLeftPath(filePath) && !isLeaving(filePath) && (await isStillAt(entry))) next.add(entry);
  }
  return found.filter((entry) => next.has(entry) || !hasLeftPath(entry.filePath));
}

const isStillAt = ({ filePath, fileSize, mtime }: FileEntry): Promise<boolean> =>
  askDisk(filePath, () => stat(filePath)).then(
    (status) => sameSourceVersion(status, fileSize, mtime),
    () => false,
  );

/**
 * Stores the files together or, when one of them can't be stored, one by one. Answers the paths of those that failed.
 */
function store(files: ListedFile[]): string[] {
  try {
    upsertPersistedFiles(files);
    return [];
  } catch (error) {
    // Storing each file by itself would hold everything up for seconds, each time until the library has answered.
    if (asLibraryUnavailable(error)?.reason === 'in-use') return files.map(({ filePath }) => filePath);
    return files.filter((file) => !tryToStore(file)).map(({ filePath }) => filePath);
  }
}

function tryToStore(file: ListedFile): boolean {
  try {
    upsertPersistedFile(file);
    return true;
  } catch (error) {
    console.error(`[scan] "${file.filePath}" could not be listed:`, error);
    return false;
  }
}

/** Two formats of one maker share the extension .r3d. The newer one begins as other movie files do. */
async function redCodecTypeOf(filePath: string): Promise<string> {
  if (!(await isContentHere(filePath))) return getFileEntries([filePath])[0]?.codecType ?? 'R3D';
  const brand = await inspectFile(filePath, (bytes) => bytes.at(4, 4)?.toString('latin1'), 8);
  return brand === 'ftyp' ? 'R3D NE' : 'R3D';
}
