/**
 * What the user can trigger by key, menu or controller. All three run the same `Command`, so a new action is one entry
 * in a list. `listenForCommands.ts` decides which screen gets a key; add no key listeners beside it.
 */

export { browsingCommands, playerCommands } from './browsingCommands.ts';
export { type Command, type CommandInput, runCommand, runOnSelection } from './command.ts';
export { type CommandContext, selectionContext, stillTargets } from './commandContext.ts';
export { blurControl } from './focusedControl.ts';
export { keysOf } from './keyPress.ts';
export { type CommandSet, isBlockingModalOpen, listenForCommands } from './listenForCommands.ts';
export { markingCommands, ratingCommands, ratingToggles } from './markingCommands.ts';
export { menuCommand } from './menuCommand.ts';
export { trackSelectedIndex } from './selectedIndex.ts';
export { showInFolderLabel } from './showInFolderLabel.ts';
export { isViewerShown } from './viewerState.ts';
export { windowCommands } from './windowCommands.ts';
