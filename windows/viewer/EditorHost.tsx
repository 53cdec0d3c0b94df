import { type ComponentType, useEffect } from 'react';
import { create } from 'zustand';
import { inBackground, scrollToFile, useFileStore } from '../state/index.ts';
import type { EditModeProps } from '../still/index.ts';
import { originalDisplaySize, useShownMetadata } from './stillGeometry.ts';
import { closeViewer, openEditor } from './viewerCommands.ts';
import { type ShownStill, useViewerStore } from './viewerStore.ts';

const useLoadedEditor = create<{ EditMode?: ComponentType<EditModeProps> }>(() => ({}));

/**
 * Loads the editor when it is first opened. `lazy` would delay it, since React holds back suspended content for 300 ms.
 */
function loadEditor(): void {
  inBackground(import('../editor/index.ts'), ({ EditMode }) => useLoadedEditor.setState({ EditMode }));
}

const closeEditor = () => useViewerStore.setState({ isEditing: false });

/** Lets the rest of the window open and close the editor. Returns its cleanup. */
export function listenForEditorEvents(): () => void {
  window.addEventListener('kivoma-open-edit', openEditor);
  window.addEventListener('kivoma-close-edit', closeEditor);
  return () => {
    window.removeEventListener('kivoma-open-edit', openEditor);
    window.removeEventListener('kivoma-close-edit', closeEditor);
  };
}

/** The editor stays mounted while the shown still changes. */
export function EditorHost({ still }: { still: ShownStill }) {
  const { EditMode } = useLoadedEditor();
  useEffect(loadEditor, []);
  const metadata = useShownMetadata();
  const uprightSize = originalDisplaySize(still, metadata);
  const leave = (close: () => void) => () => {
    close();
    scrollToFile(useFileStore.getState(), still.path);
  };
  const props: EditModeProps = {
    filePath: still.path,
    originalResolution: uprightSize ? `${uprightSize.w}x${uprightSize.h}` : null,
    onClose: leave(closeEditor),
    onBackToThumbnails: leave(closeViewer),
  };
  return EditMode && <EditMode {...props} />;
}
