// An export for the Photos library of macOS is saved into a folder of its own first, and Photos imports it from there. By
// its settings Photos may leave a picture where it lies instead of copying it, and then that file must stay.
import { randomInt } from 'node:crypto';
import { constants, copyFile, glob, mkdir, readdir, rename, rm, rmdir } from 'node:fs/promises';
import path from 'node:path';
import type { Outcome } from '../../common/base/outcome.ts';
import { PHOTOS_EXPORT_PREFIX } from '../../common/library/packages.ts';
import { computeFileSha256, exists } from '../files/index.ts';
import { getCurrentTroubleMessages } from '../i18n/index.ts';
import { runHelper } from '../programs/index.ts';
import { type ExportHost, isMac } from './exportHost.ts';

const NEEDS_MACOS = { ok: false, error: 'Photos.app integration is macOS only' } as const;
const TIMEOUT_MS = 60_000;
/** The user was asked once whether we may control Photos, and said no. */
const REFUSED = '(-1743)';
const NOT_TAKEN = 'Photos has not taken the picture';

/** The path is an argument, so that nothing in it can be read as script. Prints by which id Photos knows the picture. */
const IMPORT_SCRIPT = `on run argv
  set exportedFile to POSIX file (item 1 of argv)
  tell application "Photos"
    set imported to import {exportedFile} skip check duplicates true
    if imported is {} then error "${NOT_TAKEN}"
    return id of item 1 of imported
  end tell
end run`;

const EXPORT_SCRIPT = `on run argv
  set targetFolder to POSIX file (item 2 of argv)
  tell application "Photos" to export {media item id (item 1 of argv)} to targetFolder using originals true
end run`;

/** The folders that are for exports of this run of the application. Each is made when its export is written. */
const ownFolders = new Set<string>();

const folderOfAll = ({ picturesFolder }: ExportHost) => path.join(picturesFolder, 'Kivo Mediascope');
const isInOwnFolder = (filePath: string) => ownFolders.has(path.dirname(path.resolve(filePath)));

export function buildPhotosSavePath(
  host: ExportHost,
  baseName: string,
  extension: string,
): Outcome<{ ok: true; path: string }> {
  if (!isMac(host)) return NEEDS_MACOS;
  const safeName = (baseName || 'export').replace(/[/\\:]/g, '_');
  const safeExtension = /^[a-z\d]{1,5}$/i.test(extension) ? extension.toLowerCase() : 'jpg';
  const name = `${PHOTOS_EXPORT_PREFIX}${Date.now()}-${randomInt(36 ** 6).toString(36)}`;
  const folder = path.join(folderOfAll(host), name);
  ownFolders.add(folder);
  return { ok: true, path: path.join(folder, `${safeName}.${safeExtension}`) };
}

/** Deletes the file once Photos has a copy of its own, and also when Photos certainly has not taken it. */
export async function importToPhotos(host: ExportHost, sourcePath: string): Promise<Outcome> {
  if (!isMac(host)) return NEEDS_MACOS;
  if (typeof sourcePath !== 'string' || sourcePath === '') return { ok: false, error: 'invalid sourcePath' };
  if (!(await exists(sourcePath))) return { ok: false, error: `source file does not exist: ${sourcePath}` };
  if (!isInOwnFolder(sourcePath)) return { ok: false, error: `not an export for Photos: ${sourcePath}` };

  const run = await runScript(host, IMPORT_SCRIPT, path.resolve(sourcePath));
  if (!run.ok) {
    const isRefused = run.errorOutput.includes(REFUSED);
    if (isRefused || run.errorOutput.includes(NOT_TAKEN)) await removeTemporaryExport(sourcePath);
    return { ok: false, error: isRefused ? getCurrentTroubleMessages().photosRefused : run.error };
  }
  const hasCopied = await testOwnCopy(host, run.output.toString().trim(), sourcePath).catch((error) => {
    console.warn(`[export] ${sourcePath} stays, as nobody knows whether Photos needs it:`, error);
    return false;
  });
  if (hasCopied) await removeTemporaryExport(sourcePath);
  return { ok: true };
}

const runScript = (host: ExportHost, script: string, ...args: string[]) =>
  runHelper(path.join(host.systemProgramFolder, 'osascript'), ['-e', script, ...args], {
    timeoutMs: TIMEOUT_MS,
  });

const KEPT = '.kept';
const FROM_PHOTOS = 'from Photos';

/**
 * Whether Photos still has the picture when the file is gone. The file is deleted for the test, and put back: Photos
 * would find one that was only moved.
 */
async function testOwnCopy(host: ExportHost, id: string, filePath: string): Promise<boolean> {
  const kept = filePath + KEPT;
  const answered = path.join(path.dirname(filePath), FROM_PHOTOS);
  await mkdir(answered);
  await copyFile(filePath, kept, constants.COPYFILE_FICLONE);
  const sha256 = await computeFileSha256(kept);
  try {
    await rm(filePath);
    await runScript(host, EXPORT_SCRIPT, id, answered);
    const [picture] = await readdir(answered);
    return picture !== undefined && (await computeFileSha256(path.join(answered, picture))) === sha256;
  } finally {
    await rename(kept, filePath);
    await rm(answered, { recursive: true });
  }
}

/**
 * Sets right what earlier runs of the application have left when they were killed: pictures that `testOwnCopy` keeps under
 * another name for a moment, and which Photos may need, and empty folders.
 */
export async function tidyPhotosExports(host: ExportHost): Promise<void> {
  const cwd = folderOfAll(host);
  for await (const folderName of glob(`${PHOTOS_EXPORT_PREFIX}*`, { cwd })) {
    const folder = path.join(cwd, folderName);
    if (ownFolders.has(folder)) continue;
    for (const name of await readdir(folder)) {
      if (!name.endsWith(KEPT)) continue;
      const kept = path.join(folder, name);
      const filePath = kept.slice(0, -KEPT.length);
      await ((await exists(filePath)) ? rm(kept) : rename(kept, filePath));
      await rm(path.join(folder, FROM_PHOTOS), { recursive: true, force: true });
    }
    await removeIfEmpty(folder);
  }
}

/** Removes a file, and the folder that was made for it. A window can name any path, so all others are left alone. */
export async function removeTemporaryExport(filePath: string): Promise<void> {
  if (!isInOwnFolder(filePath)) return;
  const folder = path.dirname(path.resolve(filePath));
  await rm(filePath, { force: true }).catch((error) =>
    console.warn(`[export] could not remove ${filePath}:`, error),
  );
  // A conversion may have put its result beside the file.
  await removeIfEmpty(folder);
}

/** Removes the folder of an export, and then the one around it, which may still hold others. */
const removeIfEmpty = (folder: string) =>
  rmdir(folder)
    .then(() => rmdir(path.dirname(folder)))
    .catch(() => {});
