/** Which lens database is in use: the user's own copy, or else the one that comes with the application. */
import { existsSync } from 'node:fs';
import { copyFile, mkdir, readdir, readFile, rename, rm } from 'node:fs/promises';
import path from 'node:path';
import { Mutex } from 'es-toolkit';
import { withLock } from '../../../common/base/withLock.ts';
import type { LensfunDbStatus } from '../../../common/decoding/lensDatabase.ts';
import type { LensQuestion } from '../../../helpers/lensDatabase/messages.ts';
import { getCurrentMainMessages } from '../../i18n/index.ts';
import { applicationFolder } from '../../programs/index.ts';
import { userDataFolder } from '../../userDataFolder.ts';

/** The build writes it. */
const bundledFolder = path.join(applicationFolder, 'dist/lensfun');
const userFolder = () => path.join(userDataFolder(), 'lensfun', 'db');

/** Nobody reads the user's copy while it is being replaced. */
const folderLock = new Mutex();
let revision = 0;

export const getLensfunDbStatus = () => withLock(folderLock, readStatus);

/** Runs `work` with the database in use, or with null when there is none. */
export function withLensDatabase<Result>(
  work: (database: LensQuestion['database'] | null) => Promise<Result>,
) {
  return withLock(folderLock, async () => {
    const folder = (await readStatus()).path;
    return work(folder ? { folder, revision } : null);
  });
}

/** The present copy goes only when the new one is whole: the chosen folder may even lie in it. */
export function importLensfunDb(sourcePath: string): Promise<LensfunDbStatus> {
  return withLock(folderLock, async () => {
    const source = await databaseIn(sourcePath);
    if (!source) throw new Error(getCurrentMainMessages().lensfun.selectedFolderHasNoDatabase);
    const incoming = `${userFolder()}.incoming`;
    await remove(incoming);
    try {
      await copyDatabase(source, incoming);
      await replaceFolder(userFolder(), incoming);
    } finally {
      await remove(incoming);
    }
    revision++;
    return readStatus();
  });
}

export function resetLensfunDb(): Promise<LensfunDbStatus> {
  return withLock(folderLock, async () => {
    await remove(userFolder());
    return readStatus();
  });
}

const remove = (folder: string) => rm(folder, { recursive: true, force: true });

const isXmlFile = (name: string) => name.toLowerCase().endsWith('.xml');

/** Copies the database alone: the folder may be a home folder that happens to hold an XML file. */
async function copyDatabase(source: string, target: string): Promise<void> {
  await mkdir(target, { recursive: true });
  for (const name of await readdir(source))
    if (isXmlFile(name) || name === 'timestamp.txt')
      await copyFile(path.join(source, name), path.join(target, name));
}

async function replaceFolder(folder: string, replacement: string): Promise<void> {
  if (!existsSync(folder)) return rename(replacement, folder);
  const outgoing = `${folder}.outgoing`;
  await remove(outgoing);
  await rename(folder, outgoing);
  try {
    await rename(replacement, folder);
  } catch (error) {
    await rename(outgoing, folder);
    throw error;
  }
  await remove(outgoing);
}

async function readStatus(): Promise<LensfunDbStatus> {
  const own = await databaseIn(userFolder());
  const folder = own ?? (await databaseIn(bundledFolder));
  const updatedAtIso = folder && (await dateOf(folder));
  return {
    source: own ? 'user' : folder ? 'bundled' : 'missing',
    path: folder,
    hasOverride: own !== null,
    updatedAtIso,
    updatedAtLabel: updatedAtIso?.slice(0, 10) ?? null,
  };
}

/** A download of the database alone holds the files itself; one of the whole project holds them further down. */
async function databaseIn(root: string): Promise<string | null> {
  for (const folder of [root, path.join(root, 'db'), path.join(root, 'data', 'db')]) {
    // What is no folder holds no database.
    const names = await readdir(folder).catch(() => []);
    if (names.some(isXmlFile)) return folder;
  }
  return null;
}

async function dateOf(folder: string): Promise<string | null> {
  // A database needn't say how old it is.
  const seconds = Number(await readFile(path.join(folder, 'timestamp.txt'), 'utf8').catch(() => ''));
  const date = new Date(seconds * 1000);
  return date.getTime() > 0 ? date.toISOString() : null;
}
