/** The 8-bit picture of the open still: all there is under `jpg`, and what is shown until a decode arrives. */
import { isEqual } from 'es-toolkit';
import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { LruCache } from '../../../common/base/lruCache.ts';
import { isDngPath } from '../../../common/decoding/fileKinds.ts';
import { isReframedByCamera } from '../../../common/edit/cameraCrop.ts';
import type { CropRect } from '../../../common/edit/crop.ts';
import {
  loadPreviewPicture,
  loadQuickPreviewPicture,
  onSensor,
  type PreviewPicture,
  type StillPicture,
} from '../../edit/index.ts';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';
import { type EditorState, useEditor, watchEditor } from '../session/editorStore.ts';
import { engineOf, isLoaded, isPreviewFinal, sourcePathOf } from '../session/selectors.ts';

/** By source path: the open still and the next. The hidden editor keeps more, for several phones that take turns. */
const quickPreviews = new LruCache<Promise<PreviewPicture>>(() => (isRemoteEditWorkerWindow() ? 8 : 2));

/** A failure is forgotten, since the file may come back. */
export function quickPreviewOf(sourcePath: string): Promise<PreviewPicture> {
  const known = quickPreviews.get(sourcePath);
  if (known) return known;
  const preview = loadQuickPreviewPicture(sourcePath);
  quickPreviews.set(sourcePath, preview);
  preview.catch(() => quickPreviews.delete(sourcePath));
  return preview;
}

/** Another program has replaced the file. Its picture is loaded anew, and those of its edit have to be made again. */
function loadReplacedFile(): void {
  quickPreviews.clear();
  useEditor.setState(({ loadAttempt }) => ({
    loadAttempt: loadAttempt + 1,
    preview: null,
    decodeKey: null,
    fallbackEngine: null,
    isTooLarge: false,
    lacksPictures: true,
  }));
}

/** Returns its cleanup. */
export function followPreview(): () => void {
  window.addEventListener('kivoma-file-replaced', loadReplacedFile);
  return combineDisposers([
    () => window.removeEventListener('kivoma-file-replaced', loadReplacedFile),
    () => quickPreviews.clear(),
    watchEditor(
      (state) => [state.still, state.loadAttempt, isLoaded(state), isPreviewFinal(state)],
      (state) => {
        if (!isLoaded(state)) return;
        const run = new AbortController();
        void loadPreview(sourcePathOf(state), isPreviewFinal(state), run.signal);
        return () => run.abort();
      },
    ),
    watchEditor(
      (state) => [state.decodeKey, previewToShow(state)],
      (state) => state.decodeKey === null && useEditor.setState({ loadedPicture: previewToShow(state) }),
    ),
  ]);
}

async function loadPreview(sourcePath: string, isFinal: boolean, signal: AbortSignal): Promise<void> {
  try {
    // A small preview is enough for phones, and they wait for it whenever another phone has had a turn.
    const isFull = isFinal && !isRemoteEditWorkerWindow();
    const preview = await (isFull ? loadPreviewPicture(sourcePath) : quickPreviewOf(sourcePath));
    if (!signal.aborted) useEditor.setState({ preview, hasPreviewFailed: false });
  } catch (error) {
    if (signal.aborted) return;
    console.error('[EditMode] image load failed:', sourcePath, error);
    useEditor.setState({ hasPreviewFailed: true });
  }
}

/**
 * What is shown until a decode arrives. LibRaw's picture looks too different from the camera's JPEG for that, so under
 * LibRaw the JPEG is shown only when no decode will come. Nor is one that lacks a part of what the edit may show.
 */
function previewToShow(state: EditorState): StillPicture | null {
  const { preview, decodeKey, edit } = state;
  const looksAlike = engineOf(state) !== 'libraw' || isDngPath(sourcePathOf(state));
  const waitsForDecode = !isPreviewFinal(state) && (!looksAlike || isReframedByCamera(edit.sourceCropRect));
  return preview && decodeKey === null && !waitsForDecode
    ? placed(preview, edit.sourceCropRect, sourcePathOf(state))
    : null;
}

const placedPreviews = new WeakMap<PreviewPicture, { crop: CropRect; picture: StillPicture }>();

function placed(preview: PreviewPicture, crop: CropRect | null, sourcePath: string): StillPicture {
  if (!crop) return preview;
  const known = placedPreviews.get(preview);
  if (known && isEqual(known.crop, crop)) return known.picture;
  const picture = onSensor<StillPicture>(preview, crop, sourcePath);
  placedPreviews.set(preview, { crop, picture });
  return picture;
}
