import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { MANY_STARTS_MS } from '../../common/testing/platforms.ts';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { KIVOMA_MARKER_FILE_NAME } from '../folders/index.ts';
import {
  closeLibrary,
  getAllTrashEntries,
  getEditParams,
  getPersistedFiles,
  getRating,
  openLibrary,
} from '../store/index.ts';
import { setUserDataFolder } from '../userDataFolder.ts';
import { listUnknown } from './listUnknown.ts';
import { settleInterrupted } from './settle.ts';
import { contentOf, jpegOfPhoto, photosIn } from './testing/endlessMoving.ts';
import { getTrashDir } from './trashFolder.ts';

/** Where there is one, photos lie on another disk than the trash, too. */
const disks = [tmpdir(), '/dev/shm'].filter((disk) => existsSync(disk));

/** The moving goes on all the time, so each moment cuts it off somewhere else. */
async function killAfter(milliseconds: number) {
  const userData = makeTemporaryFolder();
  const roots = disks.map(makeTemporaryFolder);
  const script = path.join(import.meta.dirname, 'testing/endlessMoving.ts');
  const moving = spawn(process.execPath, [script, userData, ...roots], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  await once(moving.stdout, 'data');
  await wait(milliseconds);
  moving.kill('SIGKILL');
  await once(moving, 'exit');
  return { userData, roots };
}

it('has every photo at one path, with all that was done with it, whenever the program was killed', {
  timeout: MANY_STARTS_MS,
}, async () => {
  const moments = Array.from({ length: 12 }, () => Math.random() * 500);
  for (const { userData, roots } of await Promise.all(moments.map(killAfter))) {
    setUserDataFolder(userData);
    openLibrary();
    await settleInterrupted();
    await listUnknown();

    const photos = roots.flatMap(photosIn);
    const trashPaths = new Map(getAllTrashEntries().map((entry) => [entry.originalPath, entry.trashPath]));
    const listed = getPersistedFiles().map(({ filePath }) => filePath);
    const known = [...listed, ...trashPaths.keys()].filter((filePath) => filePath.endsWith('.nef'));
    expect(known.sort()).toEqual(photos.toSorted());
    const all = [...photos, ...photos.map(jpegOfPhoto)];
    const placeOf = (photo: string) => trashPaths.get(photo) ?? photo;
    expect(filesIn(...roots, getTrashDir())).toEqual(all.map(placeOf).sort());
    for (const photo of all) expect(readFileSync(placeOf(photo)).equals(contentOf(photo))).toBe(true);
    for (const photo of photos)
      expect([getRating(placeOf(photo)), getEditParams(placeOf(photo))?.paramsJson]).toEqual([4, photo]);
    closeLibrary();
  }
});

const filesIn = (...folders: string[]) =>
  folders
    .flatMap((folder) => readdirSync(folder, { recursive: true, withFileTypes: true }))
    .filter((entry) => entry.isFile() && entry.name !== KIVOMA_MARKER_FILE_NAME)
    .map(({ parentPath, name }) => path.join(parentPath, name))
    .sort();
