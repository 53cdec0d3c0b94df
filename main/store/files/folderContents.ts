import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { withTrailingSeparator } from '../../withTrailingSeparator.ts';
import { statement } from '../connection.ts';

/** A file as it was last listed. */
export type SeenFile = Pick<FileEntry, 'filePath' | 'fileSize' | 'mtime'>;

/**
 * The codec type is empty for a file that a scan must list anew: one that is listed under another root, or without a
 * hash of the present form.
 */
export type KnownFile = SeenFile & Pick<FileEntry, 'codecType'>;

/** How many files are read in one turn of the event loop. */
const BATCH_SIZE = 2000;

/** SQL that picks the files directly in a folder, with `withTrailingSeparator(folder)` bound as @inside. */
export const DIRECTLY_INSIDE = `filePath > @inside AND filePath < @inside || char(0x10ffff)
  AND instr(substr(filePath, length(@inside) + 1), substr(@inside, -1)) = 0`;

const nextInside = statement<[{ inside: string; after: string; root: string }], KnownFile>(`
  SELECT filePath, fileSize, mtime, iif(folderPath = @root AND length(hash) = 64, codecType, '') AS codecType
  FROM files WHERE filePath > @after AND filePath < @inside || char(0x10ffff) ORDER BY filePath LIMIT ${BATCH_SIZE}`);
const directlyInside = statement<[{ inside: string }], SeenFile>(
  `SELECT filePath, fileSize, mtime FROM files WHERE ${DIRECTLY_INSIDE}`,
);

const readDirectlyInside = statement<[{ inside: string }], SeenFile>(
  `SELECT filePath, fileSize, mtime FROM cache WHERE ${DIRECTLY_INSIDE}`,
);

/** What is listed in a folder and below, batch by batch: between two of them, other work can have its turn. */
export function* readFilesInside(folder: string, root: string): Generator<KnownFile[]> {
  const inside = withTrailingSeparator(folder);
  let after = inside;
  for (;;) {
    const files = nextInside.all({ inside, after, root });
    yield files;
    const last = files.at(-1);
    if (!last || files.length < BATCH_SIZE) return;
    after = last.filePath;
  }
}

/** What is listed in a folder itself. */
export function getFilesDirectlyInside(folder: string): SeenFile[] {
  return directlyInside.all({ inside: withTrailingSeparator(folder) });
}

/** The photos by which a folder can be known again: those that are listed or, when all are gone, that were read once. */
export function getKnownFilesOf(folder: string): SeenFile[] {
  const listed = getFilesDirectlyInside(folder);
  return listed.length > 0 ? listed : readDirectlyInside.all({ inside: withTrailingSeparator(folder) });
}
