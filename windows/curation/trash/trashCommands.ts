import type { Command, CommandContext } from '../../commands/index.ts';
import type { LabelKey } from '../../i18n/index.ts';
import { deletePermanently } from './deletePermanently.ts';
import { moveToTrash } from './moveToTrash.ts';
import { restore } from './restore.ts';
import { chosenEntries, chosenFiles } from './targets.ts';

type TrashCommand = Command & { readonly label: LabelKey };

/** Both keys delete, in the library and in the trash: many Mac keyboards have only one of them. */
const DELETE_KEYS = ['Delete', 'Backspace'];

const hasEntries = (context: CommandContext) => chosenEntries(context).length > 0;

export const trashCommands = {
  moveToTrash: {
    id: 'moveToTrash',
    label: 'file.moveTrash',
    keys: DELETE_KEYS,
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
    keys: DELETE_KEYS,
    sharesKeysWith: 'moveToTrash',
    applies: hasEntries,
    run: (context) => deletePermanently(chosenEntries(context)),
  },
} satisfies Record<string, TrashCommand>;
