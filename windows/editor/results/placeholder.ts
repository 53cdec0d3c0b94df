/** The stored picture of an edit covers the surface until the still has been developed again. */
import { mediaUrl } from '../../platform/index.ts';
import { type EditorState, type OpenStill, useEditor, watchEditor } from '../session/editorStore.ts';
import { isDeveloping, isReady } from '../session/selectors.ts';

/** Also notes when the edit lacks a picture, as after a paste. Both pictures are then made when the still is left. */
export async function findStoredPreview(still: OpenStill): Promise<void> {
  try {
    const preview = await window.vexaAPI.exportGetEditedPreview(still.path);
    if (still.signal.aborted) return;
    const state = useEditor.getState();
    if (!preview.ok || !preview.hasThumbnail) useEditor.setState({ lacksPictures: true });
    if (preview.ok && !state.isPlaceholderDismissed && !isPlaceholderOver(state))
      useEditor.setState({ placeholderSrc: `${mediaUrl(preview.path)}?v=${preview.mtimeMs}` });
  } catch (error) {
    console.warn('[EditMode] the edited preview could not be looked up:', error);
  }
}

/**
 * Whether the stored picture has to go: the still is developed, or the user has begun to work and wants to see the
 * effect, even on the embedded JPEG.
 */
const isPlaceholderOver = (state: EditorState) =>
  isReady(state) && (state.isPlaceholderDismissed || !isDeveloping(state));

/** Returns its cleanup. */
export function hidePlaceholderWhenDue(): () => void {
  return watchEditor(
    (state) => [isPlaceholderOver(state)],
    (state) => isPlaceholderOver(state) && useEditor.setState({ placeholderSrc: null }),
  );
}
