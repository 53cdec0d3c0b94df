// 10,000 marked photos among 100,000 are renamed in another program, and the next scan finds them again.
import { appendFileSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout } from 'node:timers/promises';
import { difference, once } from 'es-toolkit';
import { FILE_INDEX_COLUMNS } from '../common/library/fileIndex.ts';
import { bytesOf, printOf } from '../main/containers/index.ts';
import { APART, FIRST, mark, marksAt, setFileTime, take } from '../main/folders/testing/examplePhotos.ts';
import { loadMetadataBatchFromMain } from '../main/metadata/index.ts';
import { scanFolders, scanFoldersDeltaFromMain } from '../main/scan/scans.ts';
import {
  addPersistedFolder,
  closeLibrary,
  computeFileHash,
  getFileEntries,
  getOrganizeDb,
  getThumbnailDir,
  inTransaction,
  openLibrary,
  setCachedThumbnail,
  setCustomTagSettings,
  storePrint,
} from '../main/store/index.ts';
import { setUserDataFolder } from '../main/userDataFolder.ts';
import { type Figures, secondsOf } from './figure.ts';
import { addWindow } from './metadataRun.ts';
import { makeDayFolders, PHOTOS_PER_DAY } from './photoFolder.ts';

const MARKED = 10_000;

/** Measured once for all figures. */
const timeScanOfRenamed = once(async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'kivoma-bench-'));
  const root = path.join(folder, 'photos');
  try {
    const photos = await takePhotos(root);
    setUserDataFolder(path.join(folder, 'library'));
    openLibrary();
    addPersistedFolder(root);
    await scanFolders([root]);
    await storeRecords(photos);
    const marked = photos.slice(-MARKED);
    markPhotos(marked);
    // Otherwise the scan would have to move all that was just stored into the database file.
    closeLibrary();
    openLibrary();
    return await scanRenamed(root, marked.map(rename));
  } finally {
    closeLibrary();
    rmSync(folder, { recursive: true });
  }
});

async function scanRenamed(root: string, renamed: readonly string[]) {
  addWindow();
  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  const scan = await secondsOf(() => scanFoldersDeltaFromMain([root]));
  // What has blocked the event loop last is noted in its next turn.
  await setTimeout(10);
  delay.disable();
  const unmarked = renamed.filter((photo, number) => marksAt(photo) !== `${number}`);
  if (unmarked.length > 0) throw new Error(`${unmarked.length} photos lack their marks: ${unmarked[0]}`);
  return { scan, held: delay.max / 1e9 };
}

/** RAW files, which all have one size, and JPEGs of many sizes. */
async function takePhotos(root: string): Promise<string[]> {
  const photos = makeDayFolders(root).flatMap((folder, day) =>
    Array.from({ length: PHOTOS_PER_DAY }, (_, index) => {
      const number = (day * PHOTOS_PER_DAY + index) % 10_000;
      return path.join(folder, `DSC_${String(number).padStart(4, '0')}${number % 2 ? '.JPG' : '.NEF'}`);
    }),
  );
  for (const [number, photo] of photos.entries()) {
    await take(photo, number, 'seconds');
    if (photo.endsWith('.NEF')) continue;
    appendFileSync(photo, Buffer.alloc(number % 400));
    setFileTime(photo, FIRST + number * APART);
  }
  return photos;
}

const INDEXED = difference(FILE_INDEX_COLUMNS, ['filePath', 'creationTime']);
const TAKEN = `strftime('%Y-%m-%d %H:%M:%S', files.mtime / 1000, 'unixepoch')`;
const EXAMPLES = 'files JOIN examples USING (extension)';
/** Gives each file the records of the example of its kind, with its own path, size and times. */
const COPY_RECORDS = `
  CREATE TEMP TABLE examples AS SELECT extension, filePath AS example FROM files JOIN cache USING (filePath);
  INSERT OR IGNORE INTO cache (filePath, hash, fileSize, mtime, metadata, createdAt, accessedAt)
  SELECT files.filePath, files.hash, files.fileSize, files.mtime, json_set(metadata,
    '$.filePath', files.filePath, '$.fileName', fileName, '$.fileSize', files.fileSize,
    '$.fileSizeFormatted', files.fileSize || ' bytes', '$.creationTime', ${TAKEN},
    '$.sourceMtimeMs', CAST(files.mtime AS INTEGER)), createdAt, accessedAt
  FROM ${EXAMPLES} JOIN cache ON cache.filePath = example;
  INSERT OR IGNORE INTO file_index (filePath, creationTime, ${INDEXED}, updatedAt)
  SELECT files.filePath, ${TAKEN}, ${INDEXED}, updatedAt
  FROM ${EXAMPLES} JOIN file_index ON file_index.filePath = example`;

/** Stores what the application would read from the photos. To read them all takes minutes, so it reads one of each kind. */
async function storeRecords(photos: readonly string[]): Promise<void> {
  await loadMetadataBatchFromMain(photos.slice(0, 2));
  inTransaction(() => {
    getOrganizeDb().exec(COPY_RECORDS);
    for (const { filePath, mtime } of getFileEntries(photos))
      storePrint({ filePath, mtime }, printOf(bytesOf(readFileSync(filePath))) ?? '');
  });
}

/** Gives each photo marks that tell its number in the list, and a thumbnail. */
function markPhotos(photos: readonly string[]): void {
  setCustomTagSettings({ tags: [{ id: 't', code: 'T' }] });
  inTransaction(() => {
    for (const [number, photo] of photos.entries()) mark(photo, number);
    for (const { filePath, fileSize, mtime } of getFileEntries(photos)) {
      const hash = computeFileHash(filePath, fileSize, mtime);
      const thumbPath = path.join(getThumbnailDir(), `${hash}_thumb.jpg`);
      writeFileSync(thumbPath, '');
      setCachedThumbnail({ filePath, hash, fileSize, mtime, thumbPath, preRotated: true, orientation: 1 });
    }
  });
}

function rename(photo: string, number: number): string {
  const newPath = path.join(path.dirname(photo), `Coast ${number}${path.extname(photo)}`);
  renameSync(photo, newPath);
  return newPath;
}

export const figures = {
  scanRenamed: {
    name: 'Find 10,000 marked photos that were renamed outside',
    atMost: 15,
    async measure() {
      const { scan } = await timeScanOfRenamed();
      return { value: scan };
    },
  },
  scanRenamedHold: {
    name: 'Hold the main loop while they are found',
    atMost: 2,
    async measure() {
      const { held } = await timeScanOfRenamed();
      return { value: held };
    },
  },
} satisfies Figures;
