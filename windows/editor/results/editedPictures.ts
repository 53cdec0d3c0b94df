import { useEditor } from '../session/editorStore.ts';
import { buildPersistedEditState } from '../session/saving.ts';
import { isLoaded } from '../session/selectors.ts';
import { captureArtifactSnapshot, EDITED_PREVIEW_EDGE, withRenderer } from './derivedPictures.ts';

/** A JPEG of the open still as it is edited now, for the photo critique, which says so itself when it gets null. */
export async function getEditedImageBuffer(): Promise<Uint8Array | null> {
  if (!isLoaded(useEditor.getState())) return null;
  const { payload } = buildPersistedEditState();
  try {
    const { bytes } = await withRenderer(
      captureArtifactSnapshot(useEditor.getState(), payload),
      (renderer, drawing) =>
        renderer.renderJpeg(drawing, { maxSize: EDITED_PREVIEW_EDGE, jpegQuality: 0.92 }),
    );
    return bytes;
  } catch (error) {
    console.warn('[EditMode] the edit could not be drawn for a critique:', error);
    return null;
  }
}
