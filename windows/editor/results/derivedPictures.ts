/** The preview and the thumbnail by which the rest of the application shows a saved edit. */
import { Mutex } from 'es-toolkit';
import { uint8ToBase64 } from '../../../common/base/bytes.ts';
import { withLock } from '../../../common/base/withLock.ts';
import { editOfRow, editToDraw } from '../../../common/edit/edit.ts';
import { type EditPayload, isSamePayload } from '../../../common/edit/editParams.ts';
import type { EngineOffers } from '../../../common/edit/engine.ts';
import {
  type DecodeRequest,
  type Drawing,
  decodeKeyOf,
  decodeOrFallBack,
  developStill,
  EditRenderer,
  persistedEditState,
  renderEditedThumbnail,
  requestOfStoredEdit,
  type StillPicture,
} from '../../edit/index.ts';
import { closingState, useFileStore } from '../../state/index.ts';
import { type EditorState, untilEditor } from '../session/editorStore.ts';
import { decodeRequestOf, filePathOf, isDeveloping } from '../session/selectors.ts';

export const EDITED_PREVIEW_EDGE = 2048;

/** All that is needed to draw an edit when the editor has long moved on. */
export interface ArtifactSnapshot {
  path: string;
  payload: EditPayload;
  request: DecodeRequest;
  offers: EngineOffers;
  /** The editor's own pixels save a decode, but jobs that wait must not fill the memory with them. */
  picture: WeakRef<StillPicture> | null;
}

export function captureArtifactSnapshot(state: EditorState, payload: EditPayload): ArtifactSnapshot {
  const request = decodeRequestOf(state);
  const decoded = state.decodeKey === decodeKeyOf(request) ? state.loadedPicture : null;
  const picture = request.engine === 'jpg' ? state.preview : decoded;
  return {
    path: filePathOf(state),
    payload,
    request,
    offers: state.offers,
    picture: picture && !picture.isReduced ? new WeakRef(picture) : null,
  };
}

/**
 * Makes the edited preview and the thumbnail from one upload. Does nothing if the library holds another edit than
 * `stored`: whoever has stored that one makes its pictures.
 */
export async function syncPersistedEditArtifacts(
  snapshot: ArtifactSnapshot,
  stored: EditPayload,
): Promise<void> {
  const { path } = snapshot;
  const findStored = async () => {
    const row = await window.vexaAPI.editParamsGet(path);
    return isSamePayload(stored, row) ? row : null;
  };
  if (!(await findStored())) return;
  await giveWayToEditor(path);
  await withRenderer(snapshot, async (renderer, drawing) => {
    const { bytes } = await renderer.renderJpeg(drawing, { maxSize: EDITED_PREVIEW_EDGE, jpegQuality: 0.9 });
    const row = await findStored();
    if (!row) return;
    const saved = await persistedEditState.savePreview(path, uint8ToBase64(bytes), row.updatedAt);
    if (!saved.ok) console.warn('[editState] the edited preview was not saved', path, saved.error);
    await renderEditedThumbnail(renderer, drawing, row);
  });
}

const mutex = new Mutex();

/** Makes the pictures of a stored edit that has none. One edit after the other, since each may be a whole decode. */
export const drawStoredEdit = (path: string): Promise<void> => withLock(mutex, () => drawIfMissing(path));

async function drawIfMissing(path: string): Promise<void> {
  const { vexaAPI } = window;
  const row = await vexaAPI.editParamsGet(path);
  const drawn = await vexaAPI.exportGetEditedPreview(path);
  if (row && !(drawn.ok && drawn.hasThumbnail)) {
    const sourcePath = useFileStore.getState().resolveVariantSourcePath(path);
    const asked = await requestOfStoredEdit(sourcePath, editOfRow(row));
    const snapshot = { path, payload: row, ...asked, picture: null };
    persistedEditState.scheduleDeferredArtifactJob(path, () => syncPersistedEditArtifacts(snapshot, row));
  }
  await persistedEditState.flushDeferredArtifacts(path);
}

/** Draws the stored edit from the still's full picture. */
export async function withRenderer<Result>(
  snapshot: ArtifactSnapshot,
  render: (renderer: EditRenderer, drawing: Drawing) => Promise<Result>,
): Promise<Result> {
  const { request, offers, payload } = snapshot;
  const picture = snapshot.picture?.deref() ?? (await decodeOrFallBack(request, offers));
  const stored = { edit: editToDraw(payload), cropJson: payload.cropJson };
  const { source, drawing, repairs } = await developStill(picture, {
    ...request,
    ...stored,
    purpose: 'preview',
  });
  using renderer = await EditRenderer.offscreen(source, { repairs });
  return await render(renderer, drawing);
}

/** The still that the user waits for comes first, unless the window closes: then there are only seconds left. */
async function giveWayToEditor(path: string): Promise<void> {
  const closing = Promise.withResolvers<void>();
  const check = () => closingState.getState() === 'saving' && closing.resolve();
  const stop = closingState.subscribe(check);
  check();
  const isFree = (state: EditorState) =>
    filePathOf(state) === path || (state.status !== 'loading' && !isDeveloping(state));
  await Promise.race([closing.promise, untilEditor(isFree)]);
  stop();
}
