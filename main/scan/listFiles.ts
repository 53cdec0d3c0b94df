import { broadcastAll } from '../../bridge/main/index.ts';
import { lotsOf } from '../../common/base/lotsOf.ts';
import type { FileEntry } from '../../common/library/mediaFile.ts';
import { extensionOf, mediaKindOf } from '../../common/library/mediaKinds.ts';
import {
  computeFileHash,
  isFormerRoot,
  type ListedFile,
  readDisplayMemoryBudgetProfile,
  upsertPersistedFile,
  upsertPersistedFiles,
} from '../store/index.ts';
import type { FoundFile } from './knownFiles.ts';
import { redCodecTypeOf } from './redCodecType.ts';

/**
 * Lists files under their root, unless that was removed while they were looked at, and shows them to the windows.
 * Answers the paths that could not be stored.
 */
export async function listFiles(files: readonly FoundFile[], root: string): Promise<string[]> {
  if (files.length === 0) return [];
  const entries = files.map(entryOf);
  for (const entry of entries)
    if (entry.codecType === 'R3D') entry.codecType = await redCodecTypeOf(entry.filePath);
  if (isFormerRoot(root)) return [];

  const failed = store(
    entries.map((entry) => ({
      ...entry,
      folderPath: root,
      hash: computeFileHash(entry.filePath, entry.fileSize, entry.mtime),
    })),
  );
  const { scanBatchSize } = readDisplayMemoryBudgetProfile();
  for (const lot of lotsOf(entries, scanBatchSize)) broadcastAll('onFilesFoundBatch', lot);
  return failed;
}

function entryOf({ filePath, fileName, fileSize, mtime }: FoundFile): FileEntry {
  const extension = extensionOf(fileName);
  const { codecType = '', mediaType = 'movie' } = mediaKindOf(extension) ?? {};
  return { filePath, fileName, fileSize, mtime, extension, codecType, mediaType };
}

/** All at once or, when one of them can't be stored, each by itself. */
function store(files: ListedFile[]): string[] {
  try {
    upsertPersistedFiles(files);
    return [];
  } catch {
    return files.filter((file) => !isStored(file)).map(({ filePath }) => filePath);
  }
}

function isStored(file: ListedFile): boolean {
  try {
    upsertPersistedFile(file);
    return true;
  } catch (error) {
    console.error(`[scan] "${file.filePath}" could not be listed:`, error);
    return false;
  }
}
