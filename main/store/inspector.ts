// The thread that looks whether a library is damaged. When the library is sound, the thread also copies marks, edits
// and all else that a scan can't read again, makes the library's file smaller after most photos have left it, and finds
// pictures that are not used any more, such as thumbnails.
import { parentPort, workerData } from 'node:worker_threads';
import Database from 'better-sqlite3';
import { setUserDataFolder } from '../userDataFolder.ts';
import { findUnusedPictures } from './files/unusedPictures.ts';
import { withLibraryForReading } from './open.ts';
import { copyRecords, findDamage, type RecordsCopy } from './recordsCopy.ts';

export interface Inspection extends RecordsCopy {
  userData: string;
}

export interface Findings {
  /** What is wrong with the library; null when it is sound. */
  damage: string | null;
  unusedPictures: string[];
}

/** In bytes. Writing a file of this size anew takes about a second, in which no rating can be stored. */
const MOST_TO_REWRITE = 50_000_000;

const { userData, ...paths }: Inspection = workerData;
const { file } = paths;
setUserDataFolder(userData);
const findings: Findings = { damage: findDamage(file), unusedPictures: [] };
if (!findings.damage) {
  copyRecords(paths);
  giveBackRoom();
  findings.unusedPictures = findPicturesOrNone();
}
parentPort?.postMessage(findings);

function findPicturesOrNone(): string[] {
  try {
    return withLibraryForReading(findUnusedPictures);
  } catch (error) {
    // This failure doesn't mean that the library is damaged.
    console.warn('[cache] unused pictures were not looked for:', error);
    return [];
  }
}

/** Makes a small library's file smaller when most of it is free. In a large one, the next photos use what is free. */
function giveBackRoom(): void {
  const db = new Database(file, { fileMustExist: true });
  try {
    const read = (name: string) => Number(db.pragma(name, { simple: true }));
    const free = read('freelist_count');
    const used = read('page_count') - free;
    if (free > used && used * read('page_size') < MOST_TO_REWRITE) db.exec('VACUUM');
  } catch (error) {
    // This fails on a full disk, for example. The library is sound, and was copied.
    console.warn('[cache] the library keeps its size:', error);
  } finally {
    db.close();
  }
}
