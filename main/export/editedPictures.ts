/** Keeps the preview and the thumbnail that a window has drawn of a saved edit. */

import { rm, stat } from 'node:fs/promises';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import type { EditedPreview } from '../../bridge/contract/editedPictures.ts';
import { broadcastAll, handle } from '../../bridge/main/index.ts';
import type { Outcome } from '../../common/base/outcome.ts';
import { ensureFolder, writeWhole } from '../files/index.ts';
import { editedPreviewCachePath, getCachedEntryReadOnly, setCachedThumbnail } from '../store/index.ts';

export function registerEditedPicturesIPC(): void {
  handle('exportSaveEditedPreview', (_page, filePath, jpeg) => savePreview(filePath, jpeg).catch(failure));
  handle('exportGetEditedPreview', (_page, filePath) => findPreview(filePath).catch(() => ({ ok: false })));
  handle('exportDeleteEditedPreview', (_page, filePath) => deletePreview(filePath).catch(failure));
  handle('exportSaveEditedThumb', (_page, filePath, jpeg) => saveThumbnail(filePath, jpeg).catch(failure));
}

const failure = (error: unknown) => ({ ok: false, error: String(error) }) as const;

/** The name holds the file's version, so the preview of a file that has changed is not found any more. */
function editedPreviewCachePathForFile(filePath: string): string {
  return editedPreviewCachePath(filePath, getCachedEntryReadOnly(filePath)?.hash ?? null);
}

async function findPreview(filePath: string): Promise<EditedPreview> {
  const previewPath = editedPreviewCachePathForFile(filePath);
  const { mtimeMs } = await stat(previewPath);
  return {
    ok: true,
    path: previewPath,
    url: `${pathToFileURL(previewPath)}?v=${Math.round(mtimeMs)}`,
    mtimeMs,
  };
}

async function savePreview(filePath: string, jpegBase64: string): Promise<EditedPreview> {
  await writePicture(editedPreviewCachePathForFile(filePath), jpegBase64);
  return findPreview(filePath);
}

async function deletePreview(filePath: string): Promise<Outcome> {
  await rm(editedPreviewCachePathForFile(filePath), { force: true });
  broadcastChange(filePath);
  return { ok: true };
}

/** It takes the place of the file's ordinary thumbnail, until that is made again. */
async function saveThumbnail(filePath: string, jpegBase64: string): Promise<Outcome> {
  const entry = getCachedEntryReadOnly(filePath);
  if (!entry?.thumbPath) {
    // An edit variant has no thumbnail, but may be open in the viewer of another window.
    broadcastChange(filePath);
    return { ok: false, error: 'No thumbnail path found' };
  }
  await writePicture(entry.thumbPath, jpegBase64);
  // What is known of the file's own orientation stays.
  setCachedThumbnail({ ...entry, thumbPath: entry.thumbPath, preRotated: true, orientation: null });
  broadcastChange(filePath);
  return { ok: true };
}

/** Has cards load the thumbnail again, and viewers the picture of the edit. */
const broadcastChange = (filePath: string) => broadcastAll('onThumbnailUpdated', [filePath]);

async function writePicture(target: string, jpegBase64: string): Promise<void> {
  await ensureFolder(path.dirname(target));
  await writeWhole(target, Buffer.from(jpegBase64, 'base64'), { mayReplace: true });
}
