import { createMemoizer, haveSameItems } from '../../../common/base/memoize.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { parseCreationTimeToEpochMs } from '../../../common/metadata/captureTime.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { pickFiles } from './fileArrays.ts';
import type { FileListInputs } from './fileListInputs.ts';

type SortInputs = Pick<FileListInputs, 'sortBy' | 'sortOrder' | 'fileMetadataMap' | 'fileRatings'>;
type Files = readonly FileEntry[];
/** Indexes of files in their list. */
type Indexes = readonly number[];

/** Undated files come after all others. */
const UNDATED = Number.POSITIVE_INFINITY;

const orders = createMemoizer<Indexes>(haveSameItems);
const sorted = createMemoizer<Files>();
const collator = new Intl.Collator();

/**
 * Sorts a subset of the files. The order of all files is computed and cached, because it outlasts most changes
 * of filters.
 */
export function sortFiles(files: Files, subset: Files, state: SortInputs): Files {
  const order = sortedIndexes(files, state);
  return sorted([files, subset, order], () => {
    const wanted = subset.values();
    let next = wanted.next().value;
    const wantedAt = files.map((file) => {
      if (file !== next) return undefined;
      next = wanted.next().value;
      return file;
    });
    return pickFiles(wantedAt, order);
  });
}

/** Files that are equal in what they are sorted by keep their order, in both directions. */
function sortedIndexes(
  files: Files,
  { sortBy, sortOrder, fileMetadataMap, fileRatings }: SortInputs,
): Indexes {
  /** Each file's key is read once, not at every comparison. */
  const sort = <Key>(
    keyOf: (file: FileEntry) => Key,
    compareKeys: (a: Key, b: Key) => number,
    ...from: unknown[]
  ) =>
    orders([files, sortBy, sortOrder, ...from], () => {
      const direction = sortOrder === 'asc' ? 1 : -1;
      return files
        .map((file, index) => ({ index, key: keyOf(file) }))
        .sort((a, b) => direction * compareKeys(a.key, b.key))
        .map(({ index }) => index);
    });
  const byNumber = (numberOf: (metadata: FileMetadata | undefined) => number) =>
    sort((file) => numberOf(fileMetadataMap.get(file.filePath)), subtract, fileMetadataMap);
  const byText = (textOf: (metadata: FileMetadata | undefined) => string | null | undefined) =>
    sort((file) => textOf(fileMetadataMap.get(file.filePath)) ?? '', compareTexts, fileMetadataMap);

  switch (sortBy) {
    case 'fileName':
      return sort((file) => file.fileName, compareTexts);
    case 'format':
      return sort((file) => file.codecType, compareTexts);
    case 'fileSize':
      return sort((file) => file.fileSize, subtract);
    case 'rating':
      return sort((file) => fileRatings.get(file.filePath) ?? 0, subtract, fileRatings);
    case 'date':
      return byNumber((metadata) => parseCreationTimeToEpochMs(metadata?.creationTime) || UNDATED);
    case 'focalLength':
      return byNumber((metadata) => leadingNumber(metadata?.focalLength));
    case 'resolution':
      return byNumber((metadata) => parseResolutionPixels(metadata?.resolution));
    case 'duration':
      return byNumber((metadata) => metadata?.durationSeconds ?? 0);
    case 'fps':
      return byNumber((metadata) => leadingNumber(metadata?.fps));
    case 'cameraModel':
      return byText((metadata) => metadata?.cameraModel);
    case 'lens':
      return byText((metadata) => metadata?.lensModel);
  }
}

/** 0 for a text that isn't a width, "x" and a height. */
function parseResolutionPixels(resolution: string | null | undefined): number {
  const sides = (resolution ?? '').split('x').map((side) => Number.parseInt(side, 10));
  const [width = 0, height = 0] = sides;
  return sides.length === 2 ? width * height || 0 : 0;
}

/** 24 for "24 mm"; 0 for a text that begins with no number. */
function leadingNumber(text: string | null | undefined): number {
  return Number.parseFloat(text ?? '') || 0;
}

function subtract(a: number, b: number): number {
  return a - b;
}

function compareTexts(a: string, b: string): number {
  return a === b ? 0 : collator.compare(a, b);
}
