// For tests: a process that moves photos to the trash and back, over and over, until it is killed.
import { mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import {
  addPersistedFolder,
  batchSetRating,
  openLibrary,
  setEditParams,
  upsertPersistedFile,
} from '../../store/index.ts';
import { setUserDataFolder } from '../../userDataFolder.ts';
import { moveToTrash, restoreFromTrash } from '../index.ts';
import { getTrashInfo } from '../sidecars.ts';
import { getTrashDir } from '../trashFolder.ts';
import { exifOf, jpegOf } from './cameraFiles.ts';

const FILLING_BYTES = 300_000;
/** Each file is filled with its path, so that it is known again wherever it lies. */
export const contentOf = (filePath: string) =>
  Buffer.concat([
    (filePath.endsWith('.nef') ? exifOf : jpegOf)({ makerNote: 'Nikon' }),
    Buffer.alloc(FILLING_BYTES, filePath),
  ]);
/** Beside each photo, the camera has written a JPEG, which is hidden. */
export const jpegOfPhoto = (photo: string) => photo.replace('.nef', '.jpg');
export const photosIn = (root: string) =>
  Array.from({ length: 6 }, (_, number) => path.join(root, String(number % 3), `${number}.nef`));

if (import.meta.main) await moveUntilKilled(process.argv[2] ?? '', process.argv.slice(3));

async function moveUntilKilled(userData: string, roots: string[]): Promise<never> {
  setUserDataFolder(userData);
  openLibrary();
  mkdirSync(getTrashDir());
  const photos = roots.flatMap((root) => {
    addPersistedFolder(root);
    return photosIn(root).map((photo) => shoot(photo, root));
  });
  console.log('begun');
  for (;;) {
    await moveToTrash(photos);
    await restoreFromTrash(getTrashInfo().entries.map(({ id }) => id));
  }
}

function shoot(filePath: string, folderPath: string): string {
  mkdirSync(path.dirname(filePath), { recursive: true });
  const content = contentOf(filePath);
  writeFileSync(filePath, content);
  writeFileSync(jpegOfPhoto(filePath), contentOf(jpegOfPhoto(filePath)));
  const kind = { extension: '.nef', codecType: 'NEF', mediaType: 'still' } as const;
  const version = { fileSize: content.length, mtime: 1, hash: '' };
  upsertPersistedFile({ filePath, fileName: path.basename(filePath), folderPath, ...version, ...kind });
  batchSetRating([filePath], 4);
  setEditParams(filePath, filePath, null);
  return filePath;
}
