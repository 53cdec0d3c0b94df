// An export for the Photos library of macOS is saved into a temporary folder first, and Photos copies it from there.
import { randomInt } from 'node:crypto';
import { mkdir, rm, rmdir } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { hasErrorCode, messageOf } from '../../common/base/errors.ts';
import type { Outcome } from '../../common/base/outcome.ts';
import { exists } from '../files/index.ts';
import { runHelper } from '../programs/index.ts';
import { type ExportHost, isMac } from './exportHost.ts';

const NEEDS_MACOS = { ok: false, error: 'Photos.app integration is macOS only' } as const;
const TIMEOUT_MS = 60_000;

/** The path is an argument, so that nothing in it can be read as script. */
const IMPORT_SCRIPT = `on run argv
  set exportedFile to POSIX file (item 1 of argv)
  tell application "Photos" to import {exportedFile} skip check duplicates true
end run`;

const ownFolders = new Set<string>();

const isInOwnFolder = (filePath: string) => ownFolders.has(path.dirname(path.resolve(filePath)));

export async function buildPhotosSavePath(
  host: ExportHost,
  baseName: string,
  extension: string,
): Promise<Outcome<{ ok: true; path: string }>> {
  if (!isMac(host)) return NEEDS_MACOS;
  const safeName = (baseName || 'export').replace(/[/\\:]/g, '_');
  const safeExtension = /^[a-z\d]{1,5}$/i.test(extension) ? extension.toLowerCase() : 'jpg';
  const folder = path.resolve(tmpdir(), `kivoma-photos-${Date.now()}-${randomInt(36 ** 6).toString(36)}`);
  try {
    await mkdir(folder, { mode: 0o700 });
  } catch (error) {
    return { ok: false, error: messageOf(error) };
  }
  ownFolders.add(folder);
  return { ok: true, path: path.join(folder, `${safeName}.${safeExtension}`) };
}

/** Deletes the file once Photos has it; after a failure it stays. */
export async function importToPhotos(host: ExportHost, sourcePath: string): Promise<Outcome> {
  if (!isMac(host)) return NEEDS_MACOS;
  if (typeof sourcePath !== 'string' || sourcePath === '') return { ok: false, error: 'invalid sourcePath' };
  if (!(await exists(sourcePath))) return { ok: false, error: `source file does not exist: ${sourcePath}` };
  if (!isInOwnFolder(sourcePath)) return { ok: false, error: `not an export for Photos: ${sourcePath}` };

  const osascript = path.join(host.systemProgramFolder, 'osascript');
  const run = await runHelper(osascript, ['-e', IMPORT_SCRIPT, path.resolve(sourcePath)], {
    timeoutMs: TIMEOUT_MS,
  });
  if (!run.ok) return { ok: false, error: run.error };
  await removeTemporaryExport(sourcePath);
  return { ok: true };
}

/** Removes a file, and the folder that was made for it. A window can name any path, so all others are left alone. */
export async function removeTemporaryExport(filePath: string): Promise<void> {
  if (!isInOwnFolder(filePath)) return;
  const folder = path.dirname(path.resolve(filePath));
  try {
    await rm(filePath, { force: true });
    await rmdir(folder);
    ownFolders.delete(folder);
  } catch (error) {
    // A conversion may have put its result beside the file.
    if (!hasErrorCode(error, 'ENOTEMPTY')) console.warn(`[export] could not remove ${filePath}:`, error);
  }
}
