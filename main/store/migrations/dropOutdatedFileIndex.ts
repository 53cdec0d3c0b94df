import { FILE_INDEX_COLUMNS } from '../../../common/library/fileIndex.ts';
import { type Change, columnsOf, tableExists } from './layout.ts';

/** The index is made from the cache: with other columns than today's it is not converted but made anew. */
export const dropOutdatedFileIndex: Change = (db) => {
  if (!tableExists(db, 'file_index')) return;
  const present = [...FILE_INDEX_COLUMNS, 'updatedAt'];
  if (columnsOf(db, 'file_index').sort().join() !== present.sort().join()) db.exec('DROP TABLE file_index');
};
