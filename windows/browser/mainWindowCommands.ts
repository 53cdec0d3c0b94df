import { combineDisposers } from '../../common/base/combineDisposers.ts';
import {
  browsingCommands,
  type CommandContext,
  type CommandSet,
  isViewerShown,
  listenForCommands,
  markingCommands,
  playerCommands,
  selectionContext,
  windowCommands,
} from '../commands/index.ts';
import { exportCommands } from '../export/index.ts';
import { filterCommands } from '../grid/index.ts';
import { useFileStore } from '../state/index.ts';

export const mainWindowCommands: readonly CommandSet<CommandContext>[] = [
  {
    scope: 'viewer',
    commands: playerCommands,
    getContext: selectionContext,
    isActive: () => isViewerShown(useFileStore.getState()),
  },
  {
    scope: 'browser',
    commands: [...browsingCommands, ...markingCommands],
    getContext: selectionContext,
  },
  {
    scope: 'window',
    commands: [...windowCommands, ...filterCommands, ...exportCommands],
    getContext: selectionContext,
  },
];

/** Returns what unregisters them. */
export function listenForMainWindowCommands(): () => void {
  return combineDisposers(mainWindowCommands.map(listenForCommands));
}
