/*
 * Checks that storing a record a second time updates its row in place. The test stores one photo's
 * marks, edits and review, adds a column to each table as a newer version might, stores everything
 * again and looks whether the column kept its content.
 */
import { expect, it } from 'vitest';
import { library } from './connection.ts';
import { setCachedEntry, setGpxAssignments, upsertPhotoReview } from './files/index.ts';
import {
  addCustomTagsToFiles,
  batchSetColorLabel,
  batchSetRating,
  createEditVariant,
  setCustomTagSettings,
  setEditParams,
  updateEditVariant,
  upsertMediaStack,
} from './marks/index.ts';
import { openLibrary } from './open.ts';
import { positioned, seen } from './testing/exampleRecords.ts';
import { withTemporaryUserData } from './testing/temporaryLibrary.ts';

withTemporaryUserData();

const photo = '/a.nef';

it('keeps what a newer version has stored beside marks and edits', () => {
  openLibrary();
  setCachedEntry(seen(photo));
  setCustomTagSettings({ tags: [{ id: 't', code: 'T', description: '', color: '#ff0000', order: 0 }] });
  const { variantId } = createEditVariant(photo);
  // Both calls use the same photo, variant and stack, so the second meets the rows of the first;
  // `value` gives it something different to write.
  const mark = (value: number) => {
    batchSetRating([photo], value);
    batchSetColorLabel([photo], value);
    addCustomTagsToFiles([photo], ['t']);
    setEditParams(photo, `{"exposure":${value}}`, null);
    setGpxAssignments([positioned(photo)]);
    updateEditVariant(variantId, { sortOrder: value });
    upsertMediaStack({
      stackId: 'S',
      filePaths: [photo, '/b'],
      topFilePath: '',
      createdAt: 1,
      updatedAt: value,
    });
    const paths = { thumbnailPath: '', critiqueCardPath: '' };
    const texts = { imageHash: '', reviewJson: '', reviewMarkdown: '', displaySummary: '' };
    upsertPhotoReview({ filePath: photo, variant: 'original', ...texts, ...paths, createdAt: value });
  };
  // Each table here needs a row from `mark`: an empty one would yield an empty list below and
  // fail.
  const tables = [
    'ratings',
    'color_labels',
    'custom_tag_assignments',
    'edit_params',
    'gpx_assignments',
    'edit_variants',
    'media_stacks',
    'media_stack_items',
    'photo_review',
  ];
  mark(1);
  // This comes after the first `mark`, since UPDATE reaches only rows that are there.
  for (const table of tables)
    library().exec(`ALTER TABLE ${table} ADD later TEXT; UPDATE ${table} SET later = 'kept'`);
  mark(2);
  // A row that was deleted and inserted anew would have null in `later`, which DISTINCT would list
  // beside or instead of `kept`.
  const later = tables.map((table) => library().prepare(`SELECT DISTINCT later FROM ${table}`).pluck().all());
  expect(later).toEqual(tables.map(() => ['kept']));
});
