import { statSync } from 'node:fs';
import path from 'node:path';
import { Worker } from 'node:worker_threads';
import { userDataFolder } from '../userDataFolder.ts';
import { deleteUnusedPictures } from './files/unusedPictures.ts';
import type { Findings, Inspection } from './inspector.ts';
import { getCachePath, getDbPath } from './open.ts';
import { rescueRecords } from './recordsCopy.ts';
import { getSetting, setSetting } from './settings.ts';
import { LibraryUnavailable } from './unavailable.ts';

// In the built application, the inspector lies beside the main process's script; in the sources, beside this file.
const script = path.join(import.meta.dirname, `inspector${path.extname(import.meta.filename)}`);

const DAY_MS = 24 * 60 * 60_000;
/** The first look waits until the start is over. */
const FIRST_LOOK_MS = 2 * 60_000;
const LOOK_MS = 60 * 60_000;

/** The last sound copy of marks, edits, settings and the like, without what a scan reads again. */
export const getRecordsCopyPath = () => path.join(getCachePath(), 'cache copy.db');

const inspectedAt = () => Number(getSetting('inspectedAt'));

/**
 * Where the present copy is moved before a new one is made; null when it may be replaced. A copy that is newer than
 * this library's last inspection comes from another library: after damage, the user has begun anew or with an older
 * backup, and may still want what was done before.
 */
function pathForForeignCopy(): string | null {
  const copy = statSync(getRecordsCopyPath(), { throwIfNoEntry: false });
  if (!copy || copy.mtimeMs <= inspectedAt()) return null;
  // The name has the time to the millisecond, so that no copy replaces another. Windows allows no colons in names.
  const made = copy.mtime.toISOString().replaceAll(':', '.');
  return path.join(getCachePath(), `cache copy ${made}.db`);
}

/** Brings the copy of a damaged library up to date with what was stored since, as far as that can be read. */
export function updateRecordsCopy(): void {
  try {
    rescueRecords({ file: getDbPath(), copy: getRecordsCopyPath() });
  } catch (error) {
    console.warn('[cache] the copy of marks and edits stays as it is:', error);
  }
}

/**
 * Looks once a day whether the library is damaged. Otherwise nobody would notice until its last good backup has been
 * replaced.
 */
export function startInspections(onDamage: (damage: LibraryUnavailable) => void): void {
  const look = async () => {
    // A clock that was wrong for a while may have left a time that is still to come.
    if (Math.abs(Date.now() - inspectedAt()) < DAY_MS) return;
    const damage = await inspectLibrary();
    if (damage) onDamage(damage);
    else setSetting('inspectedAt', String(Date.now()));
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
  await deleteUnusedPictures(unusedPictures);
  return damage === null ? null : new LibraryUnavailable('damaged', getDbPath(), new Error(damage));
}
