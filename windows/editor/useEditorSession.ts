import { useLayoutEffect } from 'react';
import { useFileStore } from '../state/index.ts';
import type { EditModeProps } from '../still/index.ts';
import { useEditor } from './session/editorStore.ts';
import { closeStill, openStill } from './session/opening.ts';
import { startEditor } from './startEditor.ts';

/** Keeps the editor on the still that its host names. However the editor goes away, its edit is saved. */
export function useEditorSession({ filePath, originalResolution }: EditModeProps): void {
  const sourcePath = useFileStore((store) => store.resolveVariantSourcePath(filePath));
  useLayoutEffect(startEditor, []);
  useLayoutEffect(() => {
    if (filePath) void openStill(filePath, sourcePath);
    else closeStill();
  }, [filePath, sourcePath]);
  // After the opening, which saves the outgoing still with its own size.
  useLayoutEffect(() => useEditor.setState({ originalResolution }), [originalResolution]);
}
