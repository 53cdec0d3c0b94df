import { type Command, type CommandContext, runCommand } from '../../commands/index.ts';
import { useFileStore } from '../../state/index.ts';
import { type EditModeProps, findEntry } from '../../still/index.ts';
import { type EditorState, useEditor } from '../session/editorStore.ts';

type EditorHost = Pick<EditModeProps, 'onClose' | 'onBackToThumbnails'>;

/** In the editor a command is for the open still alone, unless a menu names other targets. */
export interface EditorContext extends CommandContext {
  readonly editor: EditorState;
  readonly host: EditorHost | undefined;
}

export type EditorCommand = Command<EditorContext>;

let host: EditorHost | undefined;

/**
 * Sets the host: the viewer around the editor, which takes the screen back when the editor closes. Returns its cleanup.
 */
export function setEditorHost(mounted: EditorHost): () => void {
  host = mounted;
  return () => {
    host = undefined;
  };
}

export function editorContext(): EditorContext {
  const store = useFileStore.getState();
  const editor = useEditor.getState();
  const path = editor.still?.path;
  return {
    store,
    editor,
    host,
    file: path ? findEntry(store, path) : undefined,
    targets: path ? [path] : [],
  };
}

export const runEditorCommand = (command: EditorCommand) => runCommand(command, editorContext());
