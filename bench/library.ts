// A library as a photographer has it after some years: a folder a day, RAW files, JPEGs and some clips.
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { FileIndexEntry } from '../common/library/fileIndex.ts';
import type { CachedEntry, PersistedFileEntry } from '../common/library/mediaFile.ts';
import type { FileMetadata } from '../common/metadata/fileMetadata.ts';
import {
  addCustomTagsToFiles,
  batchSetColorLabel,
  batchSetRating,
  closeLibrary,
  getListedPaths,
  getOrganizeDb,
  getThumbnailDir,
  openLibrary,
  setCustomTagSettings,
} from '../main/store/index.ts';
import { setUserDataFolder } from '../main/userDataFolder.ts';

/** The one root of the library. */
export const libraryRoot = '/Volumes/Photos/Archive';
/**
 * The first file dates from nine in the morning UTC. With a minute between files, the last of a
 * day's 250 falls at 13:09, so a day never runs into the next and the date in the folder name
 * holds.
 */
const firstDay = Date.UTC(2019, 0, 1, 9);
const day = 24 * 60 * 60 * 1000;
const filesPerDay = 250;

const raw = { extension: '.nef', codecType: 'NEF', mediaType: 'still', fileSize: 52_000_000 } as const;
const jpeg = { extension: '.jpg', codecType: 'JPEG', mediaType: 'still', fileSize: 14_000_000 } as const;
const clip = { extension: '.mov', codecType: 'MOV', mediaType: 'movie', fileSize: 480_000_000 } as const;
/**
 * A file's number modulo ten picks its kind: five of ten are RAW, four JPEG and one, the last, a
 * clip. A full day of 250 files therefore has 25 clips.
 */
const kinds = [raw, jpeg, raw, jpeg, raw, jpeg, raw, jpeg, raw, clip];

/** Makes a user-data folder whose library lists so many files, and chooses it. The files do not exist. */
export function makeLibrary(fileCount: number): string {
  const userData = mkdtempSync(path.join(tmpdir(), 'kivoma-bench-'));
  setUserDataFolder(userData);
  openLibrary();
  const db = getOrganizeDb();
  const inserts = Object.entries(rowsOfFile(0)).map(([table, row]) => {
    const columns = Object.keys(row);
    return db.prepare(`INSERT INTO ${table} (${columns}) VALUES (${columns.map((column) => `@${column}`)})`);
  });
  // In a single transaction SQLite commits once at the end. Otherwise each of several hundred
  // thousand inserts would be a commit of its own.
  db.transaction(() => {
    db.prepare('INSERT INTO folders (folderPath, addedAt, lastScannedAt) VALUES (?, ?, ?)').run(
      libraryRoot,
      0,
      1,
    );
    for (let number = 0; number < fileCount; number++) {
      // `Object.values` yields the tables in the same order as `Object.entries` did above, so the
      // index `table` finds the statement that was prepared for this row.
      Object.values(rowsOfFile(number)).forEach((row, table) => {
        inserts[table]?.run(row);
      });
    }
  })();
  // The library is left closed, and callers open it themselves. A benchmark can thus time the
  // opening.
  closeLibrary();
  return userData;
}

/** Gives all files of the chosen library stars and a label, and one in ten a tag. */
export function markAllFiles(): void {
  openLibrary();
  const paths = getListedPaths();
  batchSetRating(paths, 4);
  batchSetColorLabel(paths, 2);
  setCustomTagSettings({ enabled: true, tags: [{ id: 'print', code: 'P' }] });
  // The tag goes by position in the list of paths, not by the number that made the file: positions
  // 0, 10, 20 and so on.
  addCustomTagsToFiles(
    paths.filter((_, number) => number % 10 === 0),
    ['print'],
  );
  closeLibrary();
}

/**
 * Derives the rows of one file from its number alone, so that each run gets the same library.
 * Number 251 is a JPEG of the second day at 09:01 UTC: its path ends in `2019/2019-01-02 Coast and
 * mountains/DSC_0251.JPG`, and its hash in `fb`.
 */
function rowsOfFile(number: number) {
  // The remainder lies within the list for any number from 0 on. The fallback only satisfies the
  // type checker.
  const kind = kinds[number % kinds.length] ?? raw;
  const mtime = firstDay + Math.floor(number / filesPerDay) * day + (number % filesPerDay) * 60_000;
  const date = new Date(mtime).toISOString();
  // The counter starts again after 10,000 files, as a name has four digits. By then 40 days have
  // passed, so number 10,000 is another `DSC_0000.NEF` in another folder, and paths stay unique.
  const fileName = `DSC_${String(number % 10_000).padStart(4, '0')}${kind.extension.toUpperCase()}`;
  const filePath = `${libraryRoot}/${date.slice(0, 4)}/${date.slice(0, 10)} Coast and mountains/${fileName}`;
  const hash = number.toString(16).padStart(64, '0');
  const thumbPath = path.join(getThumbnailDir(), `${hash}_thumb.jpg`);
  const file = { filePath, hash, fileSize: kind.fileSize, mtime };

  // Shared by the cached metadata and the index row, so that both tell the same about a file. The
  // remainders spread the values: the ISO runs from 100 to 6400, and number 2 has 400.
  const indexed = {
    creationTime: date.slice(0, 19),
    cameraMake: 'NIKON CORPORATION',
    cameraModel: number % 3 === 0 ? 'NIKON Z 8' : 'NIKON Z6_3',
    lensModel: number % 2 === 0 ? 'NIKKOR Z 24-120mm f/4 S' : 'NIKKOR Z 100-400mm f/4.5-5.6 VR S',
    focalLength: `${24 + (number % 96)} mm`,
    aperture: 'f/5.6',
    exposureTime: '1/500',
    iso: String(100 * 2 ** (number % 7)),
    resolution: '8256x5504',
    codec: kind.codecType,
    fps: null,
    profile: 'Standard',
    encoder: null,
    colorPrimaries: null,
    colorTransfer: null,
    durationSeconds: null,
    burstGroupId: null,
    fileNumber: number % 10_000,
    shutterCount: number,
    orientation: 1,
  };
  const afPoint = {
    x: (number * 31) % 8256,
    y: (number * 17) % 5504,
    w: 420,
    h: 420,
    imgW: 8256,
    imgH: 5504,
    areaMode: 'Wide-area AF (S)',
  };
  const metadata: FileMetadata = {
    ...indexed,
    fileName,
    filePath,
    fileSize: kind.fileSize,
    afPoint,
    preRotated: true,
    latitude: 43.3 + number / 1e6,
    longitude: 5.2 + number / 1e6,
    focusDistance: `${1 + (number % 90) / 10} m`,
    embeddedDistortionCoefficients: coefficients(number, 16),
    embeddedVignetteCoefficients: coefficients(number, 32),
    embeddedTcaCoefficients: coefficients(number, 32),
  };

  // The keys are table names, from which `makeLibrary` builds its statements. `satisfies` checks
  // each row against the type of its table without hiding the exact keys.
  return {
    files: {
      ...file,
      ...kind,
      fileName,
      folderPath: libraryRoot,
      synced: 0,
      thumbSynced: 0,
    } satisfies PersistedFileEntry,
    cache: {
      ...file,
      thumbPath,
      metadata: JSON.stringify(metadata),
      createdAt: mtime,
      accessedAt: mtime,
      pixelsUpright: 1,
      scrubReady: 0,
    } satisfies CachedEntry,
    file_index: {
      ...indexed,
      filePath,
      overriddenCreationTime: null,
      afPoint: JSON.stringify(afPoint),
      thumbPath,
      // Without it the application would look into the file, which is not there, and show no thumbnail.
      preRotated: 1,
      thumbReady: 1,
      metadataReady: 1,
      updatedAt: mtime,
    } satisfies FileIndexEntry & { updatedAt: number },
  };
}

/**
 * Numbers between -0.01 and 0.01 that depend only on seed and position. Seed 0 begins with 0,
 * 0.0084 and 0.0091.
 */
function coefficients(seed: number, count: number): number[] {
  return Array.from({ length: count }, (_, index) => Math.sin(seed + index) / 100);
}
