import type { FileEntry } from '../../../common/library/mediaFile.ts';
import {
  type FileStore,
  getFilteredFiles,
  getMetadataOverallProgress,
  type MetadataProgressSummary,
} from '../../state/index.ts';

export interface LibraryCounts {
  files: number;
  /** How many files of the chosen folder pass the filters. While the trash is shown, the number of all files. */
  filtered: number;
  /** By codec type; all stills together count as "still". */
  byKind: ReadonlyMap<string, number>;
  metadata: MetadataProgressSummary;
}

export function libraryCounts(state: FileStore): LibraryCounts {
  return {
    files: state.files.length,
    filtered: state.trashMode ? state.files.length : getFilteredFiles(state).length,
    byKind: countKinds(state.files),
    metadata: getMetadataOverallProgress(state),
  };
}

const counted = new WeakMap<readonly FileEntry[], LibraryCounts['byKind']>();

function countKinds(files: readonly FileEntry[]): LibraryCounts['byKind'] {
  const known = counted.get(files);
  if (known) return known;
  const counts = new Map<string, number>();
  for (const { mediaType, codecType } of files) {
    const kind = mediaType === 'still' ? mediaType : codecType;
    counts.set(kind, (counts.get(kind) ?? 0) + 1);
  }
  counted.set(files, counts);
  return counts;
}
