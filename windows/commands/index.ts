/** What the user can have done by key, menu or controller. */

export { followBrowsePlace } from './browsePlace.ts';
export { browsingCommands } from './browsingCommands.ts';
export { canEdit, canView } from './canView.ts';
export { COLOR_LABELS } from './colorLabels.ts';
export type { Command } from './command.ts';
export { type CommandContext, selectionContext } from './commandContext.ts';
export { keysOf } from './keyPress.ts';
export { leaveControl } from './keysOfControls.ts';
export { isBlockingModalOpen, listenForCommands } from './listenForCommands.ts';
export { markingCommands, ratingCommands } from './markingCommands.ts';
export { menuCommand } from './menuCommand.ts';
export { runCommand } from './runCommand.ts';
export { isViewerShown } from './viewerState.ts';
export { windowCommands } from './windowCommands.ts';
