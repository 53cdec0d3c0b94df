import { type Command, type CommandContext, isViewerShown } from '../../commands/index.ts';
import type { LabelKey } from '../../i18n/index.ts';
import { deleteForGood } from './deleteForGood.ts';
import { moveToTrash } from './moveToTrash.ts';
import { restore } from './restore.ts';
import { chosenEntries, chosenFiles } from './targets.ts';

type TrashCommand = Command & { readonly label: LabelKey };

/** The same in the library and in the trash: away with it. On many keyboards of Macs only one of them exists. */
const AWAY = ['Delete', 'Backspace'];

const hasEntries = (context: CommandContext) => chosenEntries(context).length > 0 && isInSight(context);
const isInSight = ({ store }: CommandContext) => !isViewerShown(store);

export const trashCommands = {
  moveToTrash: {
    id: 'moveToTrash',
    label: 'file.moveTrash',
    keys: AWAY,
    applies: (context) =>
      context.store.trashEnabled &&
      !context.file?.isOffline &&
      isInSight(context) &&
      chosenFiles(context).withinReach.length > 0,
    run: (context) => moveToTrash(chosenFiles(context)),
  },
  restore: {
    id: 'restore',
    label: 'file.restore',
    applies: hasEntries,
    run: (context) => restore(chosenEntries(context)),
  },
  deleteForGood: {
    id: 'deleteForGood',
    label: 'file.permanentDelete',
    keys: AWAY,
    applies: hasEntries,
    run: (context) => deleteForGood(chosenEntries(context)),
  },
} satisfies Record<string, TrashCommand>;
