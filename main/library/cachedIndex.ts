import { hasPathPrefix } from '../../common/base/paths.ts';
import {
  type FileIndexEntry,
  RECORD_VALUES,
  type RecordValues,
  textOf,
} from '../../common/library/fileIndex.ts';
import type { PersistedManifest } from '../../common/library/packedManifest.ts';
import type { FileMetadata } from '../../common/metadata/fileMetadata.ts';
import { normalizeFujiProfileCarrierForRuntime } from '../../common/metadata/fujiProfile.ts';
import {
  getCacheRowsByFilePaths,
  getCacheThumbRowsByFilePaths,
  getFileIndexBatch,
  indexValuesOf,
  parseStoredMetadata,
} from '../store/index.ts';

/** Parsing cached metadata takes time: without a shown folder, more files than this are left as they are. */
const MANIFEST_METADATA_FALLBACK_LIMIT = 5000;

type IndexRow = Omit<FileIndexEntry, 'filePath'>;

/** What the cache knows of files whose index rows are incomplete. Nothing is stored. */
export function mergeManifestIndexFromMetadata(
  filePaths: string[],
  activeFolder: string | null,
): Pick<PersistedManifest, 'indexMap' | 'thumbPathMap'> {
  const thumbnails = getCacheThumbRowsByFilePaths(filePaths);
  const toParse = selectManifestMetadataFallbackPaths(filePaths, activeFolder);
  const indexed = new Map(getFileIndexBatch(toParse).map(({ filePath, ...row }) => [filePath, row]));
  const filled = getCacheRowsByFilePaths(toParse).flatMap(({ filePath, metadata, thumbPath }) => {
    const parsed = parseStoredMetadata(metadata);
    return parsed ? [[filePath, filledRow(indexed.get(filePath), parsed, thumbPath)] as const] : [];
  });
  return {
    indexMap: Object.fromEntries(filled),
    thumbPathMap: Object.fromEntries(thumbnails.map(({ filePath, thumbPath }) => [filePath, thumbPath])),
  };
}

export function selectManifestMetadataFallbackPaths(
  filePaths: string[],
  activeFolder: string | null,
): string[] {
  if (activeFolder && activeFolder !== '__trash__')
    return filePaths.filter((filePath) => hasPathPrefix(filePath, activeFolder));
  return filePaths.length <= MANIFEST_METADATA_FALLBACK_LIMIT ? filePaths : [];
}

/** The index row, if there is one, with what it lacks taken from the metadata. */
export function filledRow(
  row: IndexRow | undefined,
  metadata: FileMetadata,
  cachedThumbPath: string | null,
): PersistedManifest['indexMap'][string] {
  const known = Object.entries(row ?? {}).filter(([, value]) => value !== null);
  const thumbPath = row?.thumbPath || cachedThumbPath || null;
  return normalizeFujiProfileCarrierForRuntime({
    // Corrected capture times are all in the index.
    overriddenCreationTime: null,
    ...indexValuesOf(metadata),
    ...(Object.fromEntries(RECORD_VALUES.map((name) => [name, textOf(metadata[name])])) as RecordValues),
    ...(Object.fromEntries(known) as Partial<IndexRow>),
    thumbPath,
    thumbReady: thumbPath ? 1 : (row?.thumbReady ?? 0),
    // A row that is filled but not ready holds the values of an earlier reader.
    metadataReady: row?.codec ? row.metadataReady : 1,
  });
}
