import { createMemoizer, haveSameItems } from '../../../common/base/memoize.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { parseCreationTimeToEpochMs } from '../../../common/metadata/captureTime.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { pickFiles } from './fileArrays.ts';
import type { FileListInputs } from './fileListInputs.ts';
import type { Lookup } from './lookup.ts';
import { createSorter, type Indexes } from './sortedOrder.ts';

type SortInputs = Pick<FileListInputs, 'sortBy' | 'sortOrder' | 'fileMetadataMap' | 'settledRatings'>;
type Files = readonly FileEntry[];
type Sorter<Key> = ReturnType<typeof createSorter<Key>>;

/** Undated files come after all others. */
const UNDATED = Number.POSITIVE_INFINITY;

const orders = createMemoizer<Indexes>(haveSameItems);
const sorted = createMemoizer<Files>();
const collator = new Intl.Collator();
const numberSorter = createSorter<number>(subtract, 0);
const textSorter = createSorter<string>(compareTexts, '');

/**
 * Sorts a subset of the files. The order of all files is computed and cached, because it outlasts most changes
 * of filters.
 */
export function sortFiles(files: Files, subset: Files, state: SortInputs): Files {
  const order = sortedIndexes(files, state);
  return sorted([files, subset, order], () => {
    if (subset === files) return pickFiles(files, order);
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

function sortedIndexes(
  files: Files,
  { sortBy, sortOrder, fileMetadataMap, settledRatings }: SortInputs,
): Indexes {
  const sort = <Key>(sorter: Sorter<Key>, keyOf: (file: FileEntry) => Key, lookup?: Lookup<unknown>) =>
    orders([files, sortBy, sortOrder, lookup], () =>
      sorter({
        files,
        name: `${sortBy} ${sortOrder}`,
        direction: sortOrder === 'asc' ? 1 : -1,
        keyOf,
        lookup,
      }),
    );
  const byNumber = (numberOf: (metadata: FileMetadata | undefined) => number) =>
    sort(numberSorter, (file) => numberOf(fileMetadataMap.get(file.filePath)), fileMetadataMap);
  const byText = (textOf: (metadata: FileMetadata | undefined) => string | null | undefined) =>
    sort(textSorter, (file) => textOf(fileMetadataMap.get(file.filePath)) ?? '', fileMetadataMap);

  switch (sortBy) {
    case 'fileName':
      return sort(textSorter, (file) => file.fileName);
    case 'format':
      return sort(textSorter, (file) => file.codecType);
    case 'fileSize':
      return sort(numberSorter, (file) => file.fileSize);
    case 'rating':
      return sort(numberSorter, (file) => settledRatings.get(file.filePath) ?? 0, settledRatings);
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
