import type { EditParamsRow } from '../../../common/edit/editParams.ts';
import { isLegacyDefaultLikeEditRow } from '../../../common/edit/storedEdit.ts';
import { loadPreviewPicture, persistedEditState, renderEditedJpeg } from '../../edit/index.ts';
import { mediaUrl } from '../../platform/index.ts';
import { useFileStore } from '../../state/index.ts';
import { pendingOrientationOf } from '../../still/index.ts';
import { decodePicture, decodePreview } from '../picture/decodedPictures.ts';
import type { ShownPicture, ShownStill } from '../viewerStore.ts';

type EditedStill = Required<Pick<ShownStill, 'path' | 'sourcePath' | 'preview'>>;

export const editedPictureKey = (displayPath: string) => `edited:${displayPath}`;

/** The picture of a still's saved edit. Undefined when there is none to be had, so that the original is shown. */
export async function loadEditedPicture(
  still: EditedStill,
  signal: AbortSignal,
): Promise<ShownPicture | undefined> {
  try {
    const found = await resolveEditedPreviewSource(still, signal);
    signal.throwIfAborted();
    if (!found) return undefined;
    const decoded = await decodePicture(editedPictureKey(still.path), { source: found.source });
    if ('failure' in decoded) throw new Error(decoded.error);
    return { ...decoded, orientation: 1, row: found.row };
  } catch (error) {
    if (!signal.aborted) console.warn(`[viewer] The edit of ${still.path} can't be shown:`, error);
    return undefined;
  }
}

/** The stored edited preview, else one that is drawn now and stored for the next time. */
async function resolveEditedPreviewSource(still: EditedStill, signal: AbortSignal) {
  const { path } = still;
  const row = await window.vexaAPI.editParamsGet(path);
  const unmark = () => useFileStore.getState().removeEditedFilePath(path);
  if (!row) return void unmark();
  if (await changesNothing(row))
    return void (await persistedEditState.clear({ filePath: path, replaces: row, afterClear: unmark }));

  // An editor that has just been closed may still have pictures to store.
  await persistedEditState.flushDeferredArtifacts(path);
  const stored = await window.vexaAPI.exportGetEditedPreview(path);
  if (stored.ok) return { row, source: `${mediaUrl(stored.path)}?v=${stored.mtimeMs}` };

  signal.throwIfAborted();
  const jpeg = await render(still, row, signal);
  if (!jpeg) return undefined;
  persistedEditState
    .savePreview(path, jpeg.toBase64(), row.updatedAt)
    .catch((error) => console.warn(`[viewer] The edited preview of ${path} was not stored:`, error));
  return { row, source: new Blob([jpeg], { type: 'image/jpeg' }) };
}

/** Whether a stored edit changes nothing. Without the RAW settings to compare with, it counts as a change. */
export async function changesNothing(row: EditParamsRow): Promise<boolean> {
  const rawSettings = await window.vexaAPI.rawGetSettings().catch(() => null);
  return rawSettings !== null && isLegacyDefaultLikeEditRow(row, rawSettings);
}

async function render(still: EditedStill, row: EditParamsRow, signal: AbortSignal) {
  if (!still.preview.src) return undefined;
  const original = await uprightOriginalOf(still);
  return (await renderEditedJpeg(original, still.sourcePath, row, { signal }))?.bytes;
}

/**
 * The upright original, from which the edit is drawn. The picture that the viewer holds will do, unless it has to be
 * turned.
 */
async function uprightOriginalOf({ sourcePath, preview }: EditedStill) {
  if (pendingOrientationOf(preview) > 1) return (await loadPreviewPicture(sourcePath)).source;
  const original = await decodePreview(sourcePath, preview);
  const image = 'levels' in original && original.levels[0];
  if (!image) throw new Error('Failed to load edited preview source');
  return image;
}
