/*
 * Stores one edit for each path, with its parameters and crop as JSON text. The path is that of a
 * file or the display path of an edit variant. Reading passes the row through withoutCameraTurns
 * with the file's index entry, so callers don't get the bare row.
 */
import type { EditParamsRow } from '../../../common/edit/editParams.ts';
import { withoutCameraTurns } from '../../../common/edit/storedEdit.ts';
import { statement } from '../connection.ts';
import { getFileIndexEntry } from '../files/index.ts';
import { upsertSql } from '../upsert.ts';
import { storeWork } from '../userWork.ts';
import { deleteRawCameraMatchForFile } from './cameraMatches.ts';

const editOf = statement<[filePath: string], EditParamsRow>('SELECT * FROM edit_params WHERE filePath = ?');
const editedPaths = statement<[], { filePath: string }>('SELECT filePath FROM edit_params');
const store = statement<[EditParamsRow]>(
  upsertSql('edit_params', ['filePath'], ['paramsJson', 'cropJson', 'updatedAt']),
);
const remove = statement<[filePath: string]>('DELETE FROM edit_params WHERE filePath = ?');

export function getEditParams(filePath: string): EditParamsRow | null {
  const row = editOf.get(filePath);
  return row ? withoutCameraTurns(row, getFileIndexEntry(filePath)) : null;
}

/**
 * The paths include the display paths of variants that have an edit.
 */
export function getAllEditParamPaths(): string[] {
  return editedPaths.all().map(({ filePath }) => filePath);
}

export function setEditParams(filePath: string, paramsJson: string, cropJson: string | null): void {
  storeWork(() => store.run({ filePath, paramsJson, cropJson, updatedAt: Date.now() }));
}

/** Deletes the edit, and the camera matches that were measured for it. */
export function deleteEditParams(filePath: string): void {
  storeWork(() => {
    remove.run(filePath);
    // The matches are settings whose keys begin with the path and a bar. The bar keeps those of
    // /a.nef.xmp when /a.nef loses its edit.
    deleteRawCameraMatchForFile(filePath);
  });
}
