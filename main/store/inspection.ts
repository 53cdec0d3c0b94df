import { existsSync, renameSync, statSync } from 'node:fs';
import path from 'node:path';
import { Worker } from 'node:worker_threads';
import { userDataFolder } from '../userDataFolder.ts';
import { deleteUnusedPictures } from './files/unusedPictures.ts';
import type { Findings, Inspection } from './inspector.ts';
import { getCachePath, getDbPath, getRecordsCopyPath, timeOfCopyTakenUp } from './open.ts';
import { rescueRecords } from './recordsCopy.ts';
import { getSetting, setSetting } from './settings.ts';
import { LibraryUnavailable, reasonOf } from './unavailable.ts';

// In the built application, the inspector lies beside the main process's script; in the sources, beside this file.
const script = path.join(import.meta.dirname, `inspector${path.extname(import.meta.filename)}`);

const DAY_MS = 24 * 60 * 60_000;
/** The first look waits until the start is over. */
const FIRST_LOOK_MS = 2 * 60_000;
const LOOK_MS = 60 * 60_000;

const inspectedAt = () => Number(getSetting('inspectedAt'));

/** The name has the time to the millisecond, so that no file replaces another. Windows allows no colons in names. */
const pathWithTime = (name: string, time: Date) =>
  path.join(getCachePath(), `${name} ${time.toISOString().replaceAll(':', '.')}.db`);

/**
 * Where the present copy is moved before a new one is made; null when it may be replaced. A copy that is newer than
 * this library's last inspection comes from another library: after damage, the user has begun anew or with an older
 * backup, and may still want what was done before.
 */
function pathForForeignCopy(): string | null {
  const copy = statSync(getRecordsCopyPath(), { throwIfNoEntry: false });
  if (!copy || copy.mtimeMs <= inspectedAt()) return null;
  return pathWithTime('cache copy', copy.mtime);
}

/**
 * Brings the copy of a damaged library up to date with what was stored since, as far as that can be read. Answers false
 * when something else prevents that, such as a full disk.
 */
export function updateRecordsCopy(): boolean {
  try {
    rescueRecords({ file: getDbPath(), copy: getRecordsCopyPath() });
    return true;
  } catch (error) {
    console.warn('[cache] the copy of marks and edits stays as it is:', error);
    return reasonOf(error) === 'damaged';
  }
}

/** Puts a damaged library aside, once it is closed, so that the next start goes on with the copy. */
export function giveWayToCopy(): void {
  if (!updateRecordsCopy() || !existsSync(getRecordsCopyPath())) return;
  const aside = pathWithTime('cache damaged', new Date());
  try {
    for (const end of ['', '-wal', '-shm'])
      if (existsSync(getDbPath() + end)) renameSync(getDbPath() + end, aside + end);
  } catch (error) {
    // Windows moves no file that another program has open.
    console.warn('[cache] the damaged library stays in its place:', error);
  }
}

/**
 * Looks once a day whether the library is damaged. Otherwise nobody would notice until its last good backup has been
 * replaced.
 */
export function startInspections(onDamage: () => void): void {
  // The copy has just become the library, so a new one has to be made soon.
  if (timeOfCopyTakenUp()) setSetting('inspectedAt', '0');
  const look = async () => {
    // A clock that was wrong for a while may have left a time that is still to come.
    if (Math.abs(Date.now() - inspectedAt()) < DAY_MS) return;
    if (await inspectLibrary()) onDamage();
    setSetting('inspectedAt', String(Date.now()));
  };
  const lookOrLog = () => void look().catch((error) => console.error('[cache] not inspected:', error));
  setTimeout(lookOrLog, FIRST_LOOK_MS).unref();
  setInterval(lookOrLog, LOOK_MS).unref();
}

/**
 * Looks for damage in the library, and answers it if there is any. When the library is sound, its marks and edits are
 * copied, and pictures that are not used any more, such as thumbnails, are deleted. A thread reads the file, since that
 * takes long.
 */
export async function inspectLibrary(): Promise<LibraryUnavailable | null> {
  const workerData: Inspection = {
    userData: userDataFolder(),
    file: getDbPath(),
    copy: getRecordsCopyPath(),
    keepCopyAs: pathForForeignCopy(),
  };
  const { damage, unusedPictures } = await new Promise<Findings>((resolve, reject) => {
    new Worker(script, { workerData }).on('message', resolve).on('error', reject).unref();
  });
  // A library that was a copy knows no pictures of photos that have yet to be read again. They would be deleted.
  if (!timeOfCopyTakenUp()) await deleteUnusedPictures(unusedPictures);
  return damage === null ? null : new LibraryUnavailable('damaged', getDbPath(), new Error(damage));
}
