/** Keeps the preview and the thumbnail that a window has drawn of a saved edit. */

import { rm, stat, utimes } from 'node:fs/promises';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { clamp } from 'es-toolkit';
import type { EditedPreview } from '../../bridge/contract/editedPictures.ts';
import { broadcastAll, handle } from '../../bridge/main/index.ts';
import type { Outcome } from '../../common/base/outcome.ts';
import { ensureFolder, writeWhole } from '../files/index.ts';
import { editedPreviewCachePath, getCachedEntryReadOnly, getEditParams } from '../store/index.ts';
import { announceThumbnail } from './shownThumbnail.ts';
import { editShownBy, replaceThumbnail, thumbnailPathOf } from './thumbnailFiles.ts';

export function registerEditedPicturesIPC(): void {
  handle('exportSaveEditedPreview', (_page, filePath, jpeg, editedAt) =>
    savePreview(filePath, jpeg, editedAt).catch(failure),
  );
  handle('exportGetEditedPreview', (_page, filePath) => previewOf(filePath).catch(() => ({ ok: false })));
  handle('exportDeleteEditedPreview', (_page, filePath) => deletePreview(filePath).catch(failure));
  handle('exportSaveEditedThumb', (_page, filePath, jpeg, editedAt) =>
    saveThumbnail(filePath, jpeg, editedAt).catch(failure),
  );
}

const failure = (error: unknown) => ({ ok: false, error: String(error) }) as const;
const OUTDATED = failure('Another edit has been stored meanwhile');

interface StoredPreview {
  path: string;
  /** The time of the edit that it shows. */
  editedAt: number;
  drawnAt: number;
}

/** How much newer than its edit a picture may be. A picture that is drawn later than that gets an earlier time. */
const DRAWN_WITHIN_MS = 5 * 60_000;

/** The name holds the photo's version, so that the preview of a photo that has changed is not found any more. */
const previewPathOf = (displayPath: string) =>
  editedPreviewCachePath(displayPath, getCachedEntryReadOnly(displayPath)?.hash ?? null);

/** The picture of the edit that is stored for a display path; null while there is only one of another edit, or none. */
export async function findEditedPreview(displayPath: string): Promise<StoredPreview | null> {
  const editedAt = getEditParams(displayPath)?.updatedAt;
  if (editedAt === undefined) return null;
  const previewPath = previewPathOf(displayPath);
  const file = await stat(previewPath).catch(() => null);
  if (!file) return null;
  // A picture that is older than the edit shows the one before. A much newer one shows an edit that is gone, as when
  // the library was replaced by a backup.
  const delay = Math.round(file.mtimeMs) - editedAt;
  if (delay < 0 || delay > DRAWN_WITHIN_MS) return null;
  return { path: previewPath, editedAt, drawnAt: file.ctimeMs };
}

async function previewOf(filePath: string): Promise<EditedPreview | { ok: false }> {
  const preview = await findEditedPreview(filePath);
  if (!preview) return { ok: false };
  const { path: previewPath, editedAt, drawnAt } = preview;
  const thumbPath = getCachedEntryReadOnly(filePath)?.thumbPath;
  return {
    ok: true,
    path: previewPath,
    url: `${pathToFileURL(previewPath)}?v=${Math.round(drawnAt)}`,
    mtimeMs: drawnAt,
    hasThumbnail: !thumbPath || editShownBy(thumbPath) === editedAt,
  };
}

async function savePreview(
  filePath: string,
  jpeg: string,
  editedAt: number,
): Promise<Outcome<EditedPreview>> {
  const previewPath = previewPathOf(filePath);
  // An edit that is stored while the picture is written must be newer than it.
  const time = new Date(clamp(Date.now(), editedAt, editedAt + DRAWN_WITHIN_MS));
  if (getEditParams(filePath)?.updatedAt !== editedAt) return OUTDATED;
  await writePicture(previewPath, jpeg);
  await utimes(previewPath, new Date(), time);
  const saved = await previewOf(filePath);
  return saved.ok ? saved : OUTDATED;
}

async function deletePreview(filePath: string): Promise<Outcome> {
  await rm(previewPathOf(filePath), { force: true });
  broadcastChange(filePath);
  return { ok: true };
}

/** Stores the thumbnail of an edit, which takes the place of the file's ordinary one. */
async function saveThumbnail(filePath: string, jpeg: string, editedAt: number): Promise<Outcome> {
  const entry = getCachedEntryReadOnly(filePath);
  if (!entry?.thumbPath) {
    // An edit variant has no thumbnail, but may be open in the viewer of another window.
    broadcastChange(filePath);
    return { ok: false, error: 'No thumbnail path found' };
  }
  const thumbPath = thumbnailPathOf(filePath, entry.hash, editedAt);
  await writePicture(thumbPath, jpeg);
  // What is known of the file's own orientation stays.
  replaceThumbnail({ ...entry, thumbPath, preRotated: true, orientation: null });
  announceThumbnail(filePath, { path: thumbPath, preRotated: true });
  broadcastChange(filePath);
  return { ok: true };
}

/** Has viewers load the picture of the edit again. */
const broadcastChange = (filePath: string) => broadcastAll('onThumbnailUpdated', [filePath]);

async function writePicture(target: string, jpegBase64: string): Promise<void> {
  await ensureFolder(path.dirname(target));
  await writeWhole(target, Buffer.from(jpegBase64, 'base64'), { mayReplace: true });
}
