import { CUSTOM_TAG_MAX_PER_FILE } from '../../../common/library/customTags.ts';
import type { PackedMarks } from '../../../common/library/libraryLoad.ts';
import { packPaths } from '../../../common/library/packedPaths.ts';
import { library } from '../connection.ts';

const rowsOf = <Row extends unknown[]>(sql: string) => library().prepare<[], Row>(sql).raw().iterate();

/**
 * All marks of a kind, with their display paths: also those of clips, edit variants, and photos that are missing but may
 * come back. They are read in the order in which they are stored: any other takes many times longer in a large library.
 */
export const readMarks = {
  // The first version's table took ratings without a path.
  ratings: () =>
    rowsOf<[filePath: string, rating: number]>(
      'SELECT filePath, rating FROM ratings WHERE rating > 0 AND filePath NOTNULL',
    ),
  colorLabels: () =>
    rowsOf<[filePath: string, colorId: number]>(
      'SELECT filePath, colorId FROM color_labels WHERE colorId > 0',
    ),
  customTags(): ReadonlyMap<string, string[]> {
    const tagsByFile = new Map<string, string[]>();
    const assignments = rowsOf<[filePath: string, tagId: string]>(
      'SELECT filePath, tagId FROM custom_tag_assignments ORDER BY updatedAt, tagId',
    );
    for (const [filePath, tagId] of assignments) {
      const tagIds = tagsByFile.get(filePath);
      if (!tagIds) tagsByFile.set(filePath, [tagId]);
      else if (tagIds.length < CUSTOM_TAG_MAX_PER_FILE) tagIds.push(tagId);
    }
    return tagsByFile;
  },
};

export const packMarks = (): PackedMarks => ({
  ratings: packPaths(readMarks.ratings()),
  colorLabels: packPaths(readMarks.colorLabels()),
  customTags: packPaths(readMarks.customTags()),
});
