import { lstatSync, mkdirSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs';
import path from 'node:path';
import Database from 'better-sqlite3';
import { userDataFolder } from '../userDataFolder.ts';
import { connectionIfOpen, setConnection } from './connection.ts';
import { closeWithNote, lastWriteOf, notedClose } from './lastClose.ts';
import { migrate } from './migrations/index.ts';
import { addFunctions, openForReading } from './openForReading.ts';
import { LibraryUnavailable, reasonOf } from './unavailable.ts';

/** SQLite's own checkpoint, at 64 MB of log. It blocks the main loop, so bulk writers call `walCheckpoint` earlier. */
export const AUTO_CHECKPOINT = 'wal_autocheckpoint = 16000';

export function getCachePath(): string {
  return path.join(userDataFolder(), 'cache');
}

export function getDbPath(): string {
  return path.join(getCachePath(), 'cache.db');
}

/** The last sound copy of marks, edits, settings and the like, without what a scan reads again. */
export const getRecordsCopyPath = () => path.join(getCachePath(), 'cache copy.db');

let copyTakenUp: Date | undefined;

/** When the library's file was lost, and this start has put the copy in its place: the time of that copy. */
export const timeOfCopyTakenUp = () => copyTakenUp;

/** Opens the library, made new or brought up to date. Throws `LibraryUnavailable` when that can't be done. */
export function openLibrary(): void {
  try {
    prepareFolders();
    copyTakenUp = takeUpCopyOfLostFile();
    refuseEmptiedFile();
    setConnection(openDatabase());
  } catch (error) {
    if (error instanceof LibraryUnavailable) throw error;
    throw new LibraryUnavailable(reasonOf(error), getDbPath(), error);
  }
  process.on('exit', closeLibrary);
}

/**
 * For a thread that reads more than once: all that `read` sees is of one moment, and the library is closed afterwards.
 */
export function withLibraryForReading<Result>(read: () => Result): Result {
  setConnection(openForReading(getDbPath()));
  try {
    return read();
  } finally {
    connectionIfOpen()?.close();
    setConnection(undefined);
  }
}

/**
 * What an error says about the library. Damage may show only after the library was opened. An error from another thread
 * has lost its class, but not its code.
 */
export function asLibraryUnavailable(error: unknown): LibraryUnavailable | undefined {
  if (error instanceof LibraryUnavailable) return error;
  if (!(error instanceof Error && 'code' in error && String(error.code).startsWith('SQLITE_')))
    return undefined;
  return new LibraryUnavailable(reasonOf(error), getDbPath(), error);
}

export function closeLibrary(): void {
  const db = connectionIfOpen();
  if (!db) return;
  process.off('exit', closeLibrary);
  setConnection(undefined);
  closeWithNote(db);
}

function prepareFolders(): void {
  for (const folder of ['thumbnails', 'edited-previews']) {
    mkdirSync(path.join(getCachePath(), folder), { recursive: true });
  }
  // Early versions kept their records in this file, without a database.
  rmSync(path.join(getCachePath(), 'cache.json'), { force: true });
}

/**
 * Puts the copy in the place of a library that is gone: a clean-up program has deleted or emptied its file, or the last
 * run has put it aside because it was damaged. Answers the time of the copy.
 */
function takeUpCopyOfLostFile(): Date | undefined {
  // A link to a library on a disk that is away counts as there.
  const isLost = !lstatSync(getDbPath(), { throwIfNoEntry: false })?.size;
  const copy = statSync(getRecordsCopyPath(), { throwIfNoEntry: false });
  if (!isLost || !copy?.size) return undefined;
  // What is left of the lost file's log would be written into the copy, and damage it.
  for (const end of ['-wal', '-shm']) rmSync(getDbPath() + end, { force: true });
  renameSync(getRecordsCopyPath(), getDbPath());
  return copy.mtime;
}

/** SQLite would take an empty file for a new library. Thumbnails beside it show that it was in use already. */
function refuseEmptiedFile(): void {
  const isEmpty = statSync(getDbPath(), { throwIfNoEntry: false })?.size === 0;
  if (isEmpty && readdirSync(path.join(getCachePath(), 'thumbnails')).length > 0) {
    throw new LibraryUnavailable('damaged', getDbPath());
  }
}

function openDatabase(): Database.Database {
  const lastWrite = lastWriteOf(getDbPath());
  const db = new Database(getDbPath());
  try {
    db.pragma('journal_mode = WAL');
    db.pragma('synchronous = NORMAL');
    // On macOS, what was merely synced may still be in the disk's own cache, and a power cut could damage the library.
    db.pragma('checkpoint_fullfsync = ON');
    db.pragma('busy_timeout = 5000');
    db.pragma(AUTO_CHECKPOINT);
    // Stack members of older versions may lack their stack.
    db.pragma('foreign_keys = OFF');
    addFunctions(db);
    migrate(db, { writtenByOthers: lastWrite !== notedClose(db) });
    return db;
  } catch (error) {
    db.close();
    throw error;
  }
}
