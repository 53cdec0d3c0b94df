import { statSync, utimesSync } from 'node:fs';
import type { Database } from 'better-sqlite3';

/*
 * Whoever writes to the library, an older version above all, changes the time of its file. An orderly close
 * therefore notes its time inside the file and gives the file that same time. While the two agree, nobody else
 * has written since, and the records need no second look. A copy, or a run that was cut off, makes them differ.
 */

/** SQLite has 31 bits for the note. Seconds have filled them in 2038. */
const asNote = (seconds: number) => seconds % 2 ** 31;

/** When the file was last written, as a note; unknown while a cut-off run has left a log beside it. */
export function lastWriteOf(file: string): number | undefined {
  const log = statSync(`${file}-wal`, { throwIfNoEntry: false });
  if (log && log.size > 0) return undefined;
  const found = statSync(file, { throwIfNoEntry: false });
  return found && asNote(found.mtimeMs / 1000);
}

export function notedClose(db: Database): unknown {
  return db.pragma('user_version', { simple: true });
}

export function closeWithNote(db: Database): void {
  const now = Math.floor(Date.now() / 1000);
  try {
    db.pragma(`user_version = ${asNote(now)}`);
    db.close();
    utimesSync(db.name, now, now);
  } catch {
    // Without the note, the next start looks at every record. The library is closed in any case.
    db.close();
  }
}
