/*
 * Tests edits and edit variants against a temporary library with one known file, /a.nef. Variants
 * are followed from their creation, through changes, to their deletion, which has to take their
 * edits and marks and leave those of the original. The last test checks which camera matches go
 * with a deleted edit.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { editVariantDisplayPath } from '../../../common/edit/editVariant.ts';
import { library } from '../connection.ts';
import { openLibrary } from '../open.ts';
import { getSetting, setSetting } from '../settings.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import { rawCameraMatchSettingKey } from './cameraMatches.ts';
import { batchSetColorLabel } from './colorLabels.ts';
import { addCustomTagsToFiles } from './customTagAssignments.ts';
import { setCustomTagSettings } from './customTagSettings.ts';
import { deleteEditParams, getAllEditParamPaths, getEditParams, setEditParams } from './editParams.ts';
import {
  createEditVariant,
  deleteEditVariant,
  getAllEditVariants,
  updateEditVariant,
} from './editVariants.ts';
import { upsertMediaStack } from './mediaStacks.ts';
import { batchSetRating } from './ratings.ts';

withTemporaryUserData();
beforeEach(() => {
  openLibrary();
  // createEditVariant refuses files that have no row in cache, so the tests of variants depend on
  // this one.
  library().exec(`
    INSERT INTO cache (filePath, hash, fileSize, mtime, createdAt, accessedAt) VALUES ('/a.nef', '', 1, 1, 1, 1)`);
});

describe('edit variants', () => {
  it('take the next free name, position and colour', () => {
    // Seven is one more than there are colours, so the last variant shows that violet comes round
    // again.
    const variants = Array.from({ length: 7 }, () => createEditVariant('/a.nef'));
    expect(variants.map(({ label, sortOrder, color }) => `${label} ${sortOrder} ${color}`)).toEqual([
      'Edit 1 1 violet',
      'Edit 2 2 blue',
      'Edit 3 3 green',
      'Edit 4 4 amber',
      'Edit 5 5 rose',
      'Edit 6 6 zinc',
      'Edit 7 7 violet',
    ]);
    expect(getAllEditVariants()).toEqual(variants);

    deleteEditVariant(variants[1]?.variantId ?? '');
    // The free name is used again, but not the free place: 7 is still the highest, so 8 follows.
    // The blank label counts as none.
    expect(createEditVariant('/a.nef', { label: ' ' })).toMatchObject({ label: 'Edit 2', sortOrder: 8 });
  });

  it('start from the edit of the file, or of the variant that was shown', () => {
    const plain = createEditVariant('/a.nef');
    // There is no edit to copy yet, so the engine is unknown and nothing is stored under the
    // display path.
    expect(plain.engine).toBeNull();
    expect(getAllEditParamPaths()).toEqual([]);

    const shown = editVariantDisplayPath(plain.variantId);
    setEditParams('/a.nef', 'of the file', '{"engine":"libraw"}');
    // The JSON is broken on purpose: no engine can be read from it, yet the text has to be copied
    // as it stands.
    setEditParams(shown, 'of the variant', '{"engine":');
    const ofFile = createEditVariant('/a.nef');
    const ofShown = createEditVariant('/a.nef', { copyFromFilePath: shown });
    expect([ofFile.engine, ofShown.engine]).toEqual(['libraw', null]);
    // The file's edit says libraw, but an engine in the options goes before it.
    expect(createEditVariant('/a.nef', { engine: 'jpg' }).engine).toBe('jpg');
    expect(getEditParams(editVariantDisplayPath(ofShown.variantId))).toMatchObject({
      paramsJson: 'of the variant',
      cropJson: '{"engine":',
    });
  });

  it('need a file of the library', () => {
    // An edit alone doesn't make a file known to the library. The paths read at the end show that
    // the refused call stored no edit of its own.
    setEditParams('/b.nef', '{}', null);
    expect(() => createEditVariant('/b.nef')).toThrow('Original file is not registered in Kivo');
    expect(getAllEditParamPaths()).toEqual(['/b.nef']);
  });

  it('change only where the patch says something usable', () => {
    const { variantId } = createEditVariant('/a.nef', { label: 'Warm', engine: 'jpg', color: 'rose' });
    const unchanged = { label: 'Warm', engine: 'jpg', color: 'rose', sortOrder: 1 };
    // Neither blanks nor NaN can be used, so label and place stay as they were.
    expect(updateEditVariant(variantId, { label: '  ', sortOrder: Number.NaN })).toMatchObject(unchanged);
    // Null is a usable engine and clears the old one. The label loses its blanks, -1.5 is cut to
    // -1, and the colour, which the patch doesn't name, stays.
    expect(updateEditVariant(variantId, { label: ' Cold ', engine: null, sortOrder: -1.5 })).toMatchObject({
      label: 'Cold',
      engine: null,
      color: 'rose',
      sortOrder: -1,
    });
    expect(updateEditVariant('none', { label: 'Cold' })).toBeNull();
  });

  it('go with all that was theirs, and leave the original what is its own', () => {
    const { variantId } = createEditVariant('/a.nef');
    // The original and the variant get the same marks, each under its own path, so that a row
    // deleted too many or too few shows in the lists below.
    const both = ['/a.nef', editVariantDisplayPath(variantId)];
    setCustomTagSettings({ tags: [{ id: 't', code: 'T' }] });
    addCustomTagsToFiles(both, ['t']);
    batchSetRating(both, 3);
    batchSetColorLabel(both, 2);
    upsertMediaStack({ stackId: 'S', filePaths: both, topFilePath: '', createdAt: 1, updatedAt: 1 });
    const addCritique = library().prepare(
      "INSERT INTO photo_review VALUES (?, 'edited', '', '', '', '', '', '', 1)",
    );
    for (const filePath of both) {
      setEditParams(filePath, '{}', null);
      addCritique.run(filePath);
    }

    deleteEditVariant(variantId);
    expect(getAllEditVariants()).toEqual([]);
    const tables = ['edit_params', 'ratings', 'color_labels', 'custom_tag_assignments', 'photo_review'];
    // The table's name is passed as the message, so that a failure tells which table kept or lost
    // a row.
    for (const table of [...tables, 'media_stack_items'])
      expect(library().prepare(`SELECT filePath FROM ${table}`).pluck().all(), table).toEqual(['/a.nef']);
  });
});

it('deletes an edit with the camera matches of its file, not with those of others', () => {
  // Two keys are near misses: a longer path with the same beginning, and one that differs only in
  // case, which LIKE in SQLite would match by default.
  const keys = ['/a.nef', '/a.nef.xmp', '/A.nef'].map((filePath) => rawCameraMatchSettingKey(filePath, 'x'));
  for (const key of keys) setSetting(key, '{}');
  setEditParams('/a.nef', '{}', null);

  deleteEditParams('/a.nef');
  expect(getEditParams('/a.nef')).toBeNull();
  expect(keys.map(getSetting)).toEqual([null, '{}', '{}']);
});
