import { statSync } from 'node:fs';
import Database from 'better-sqlite3';
import { parseJson } from '../../common/base/json.ts';
import { isUiLanguagePreference, type UiLanguagePreference } from '../../common/settings/language.ts';
import { normalizeUiStatePatch } from '../../common/settings/uiState.ts';
import { getDbPath } from './open.ts';

/** Whether the library is one of a version before the file index, and holds anything that the user may care for. */
export function shouldShowInitial300MigrationPrompt(): boolean {
  try {
    return readUnmigrated(false, (db) => {
      if (settingIn(db, 'initial300MigrationAccepted') === 'true' || tableExistsIn(db, 'file_index'))
        return false;
      return ['folders', 'files', 'cache'].some((table) => hasRows(db, table));
    });
  } catch (error) {
    console.error('[migration300] preflight detection failed:', error);
    return false;
  }
}

/** The user's language, for what must be said before the library is open. */
export function readPreflightUiLanguagePreference(): UiLanguagePreference {
  try {
    return readUnmigrated('system', (db) => {
      const { uiLanguage } = normalizeUiStatePatch(parseJson(settingIn(db, 'uiStateV3')));
      const older = settingIn(db, 'uiLanguage');
      return uiLanguage ?? (isUiLanguagePreference(older) ? older : 'system');
    });
  } catch {
    return 'system';
  }
}

/** Reads in the library as it is, before it is opened for the run. Nothing is made, repaired or converted. */
function readUnmigrated<Answer>(ifMissing: Answer, read: (db: Database.Database) => Answer): Answer {
  const file = getDbPath();
  if (!statSync(file, { throwIfNoEntry: false })) return ifMissing;
  const db = new Database(file, { readonly: hasLog(file), fileMustExist: true });
  try {
    db.pragma('query_only = ON');
    return read(db);
  } finally {
    db.close();
  }
}

/**
 * Whether a run that was cut off has left a log. A library without one is opened for writing, since SQLite makes files
 * beside the database, and removes them only when it may write. With a log, it would also change the database when it
 * closes.
 */
function hasLog(file: string): boolean {
  return ['-wal', '-journal'].some((log) => (statSync(file + log, { throwIfNoEntry: false })?.size ?? 0) > 0);
}

function tableExistsIn(db: Database.Database, table: string): boolean {
  return db.prepare("SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?").get(table) !== undefined;
}

function hasRows(db: Database.Database, table: string): boolean {
  return tableExistsIn(db, table) && db.prepare(`SELECT 1 FROM ${table} LIMIT 1`).get() !== undefined;
}

function settingIn(db: Database.Database, key: string): string | null {
  if (!tableExistsIn(db, 'settings')) return null;
  return (
    db.prepare<[string], string | null>('SELECT value FROM settings WHERE key = ?').pluck().get(key) ?? null
  );
}
