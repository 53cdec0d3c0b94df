import path from 'node:path';
import { hasPathPrefix } from '../../common/base/paths.ts';
import type { PackedMarks } from '../../common/library/libraryLoad.ts';
import type {
  Directory,
  FilesPart,
  PackedManifest,
  PersistedManifest,
  Traits,
} from '../../common/library/packedManifest.ts';
import { normalizeFujiProfileCarrierForRuntime } from '../../common/metadata/fujiProfile.ts';
import type { RootState } from '../folders/index.ts';
import { getThumbnailDir, type PackedFiles } from '../store/index.ts';
import { mergeManifestIndexFromMetadata } from './cachedIndex.ts';
import { readOtherRecords } from './libraryRecords.ts';
import type { Listing } from './listing.ts';

type Answer = Omit<PackedManifest, 'load'>;

/** The library as a window needs it to start: the files part by part, then all else. */
export async function* packManifest(roots: RootState[], listing: Listing): AsyncGenerator<Answer, Answer> {
  const incomplete: string[] = [];
  for await (const read of listing.files) {
    const parts: Answer['parts'] = [];
    for (const part of read) {
      incomplete.push(...part.incomplete);
      parts.push({ columns: part.columns, rest: toBytes(withoutColumns(part, roots)) });
    }
    if (parts.length > 0) yield { parts, manifest: null };
  }

  const records = readOtherRecords();
  const manifest: Omit<PersistedManifest, keyof PackedMarks> = {
    folders: roots.map(({ folderPath }) => folderPath),
    ...records,
    ...mergeManifestIndexFromMetadata(incomplete, records.uiState.activeFolder),
  };
  return { parts: [], manifest: [toBytes(manifest), await listing.marks] };
}

const withoutColumns = (files: PackedFiles, roots: RootState[]): Omit<FilesPart, 'columns'> => ({
  directories: files.directories.map((directory) => directoryOf(directory, roots)),
  traits: files.traits.map(withReadableProfile),
  thumbnailFolder: getThumbnailDir() + path.sep,
  withStrip: files.withStrip,
});

const toBytes = (value: object) => Buffer.from(JSON.stringify(value));

function directoryOf(directory: string, roots: RootState[]): Directory {
  const isOffline = roots.some(
    ({ folderPath, isOnline }) => !isOnline && hasPathPrefix(directory, folderPath),
  );
  return { path: directory, isOffline };
}

const withReadableProfile = ({ file, index }: Traits): Traits => ({
  file,
  index: index && normalizeFujiProfileCarrierForRuntime(index),
});
