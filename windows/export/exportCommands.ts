/*
 * Offers two commands for the selected stills: one opens the export dialog, the other queues them
 * at once with the settings of the last export.
 */
import { type Command, stillTargets } from '../commands/index.ts';
import { openExport } from './dialog/openExport.ts';
import { lastExportSettings } from './storedSettings.ts';

/** For the selection, also while the viewer is shown. */
export const exportCommands: readonly Command[] = [
  {
    id: 'exportSelected',
    controllerName: 'browse-export-open',
    applies: (context) => stillTargets(context).length > 0,
    // The targets are worked out again here, not carried over from `applies`.
    run: (context) => openExport(stillTargets(context)),
  },
  {
    id: 'exportSelectedAsLast',
    controllerName: 'browse-export-last',
    applies: (context) => stillTargets(context).length > 0,
    run: (context) => context.store.enqueueExport(stillTargets(context), lastExportSettings()),
  },
];
