import type { Command, CommandContext } from '../../commands/index.ts';
import type { LabelKey } from '../../i18n/index.ts';
import { deletePermanently } from './deletePermanently.ts';
import { moveToTrash } from './moveToTrash.ts';
import { restore } from './restore.ts';
import { chosenEntries, chosenFiles } from './targets.ts';

type TrashCommand = Command & { readonly label: LabelKey };

const hasEntries = (context: CommandContext) => chosenEntries(context).length > 0;

export const trashCommands = {
  moveToTrash: {
    id: 'moveToTrash',
    label: 'file.moveTrash',
    applies: (context) =>
      context.store.trashEnabled && !context.file?.isOffline && chosenFiles(context).online.length > 0,
    run: (context) => moveToTrash(chosenFiles(context)),
  },
  restore: {
    id: 'restore',
    label: 'file.restore',
    applies: hasEntries,
    run: (context) => restore(chosenEntries(context)),
  },
  deletePermanently: {
    id: 'deletePermanently',
    label: 'file.permanentDelete',
    applies: hasEntries,
    run: (context) => deletePermanently(chosenEntries(context)),
  },
} satisfies Record<string, TrashCommand>;
