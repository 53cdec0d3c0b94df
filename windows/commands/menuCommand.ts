import type { Translate } from '../i18n/index.ts';
import type { MenuEntry } from '../ui/index.ts';
import type { Command } from './command.ts';
import { type CommandContext, selectionContext } from './commandContext.ts';
import { keysOf } from './keyPress.ts';
import { runCommand } from './runCommand.ts';

type LabelledCommand = Command & Required<Pick<Command, 'label'>>;

/** A command as a menu shows it. */
export function menuCommand(
  command: LabelledCommand,
  t: Translate,
  context: CommandContext = selectionContext(),
) {
  return {
    label: t(command.label),
    shortcut: keysOf(command, context.store.customTagSettings)[0],
    disabled: command.applies && !command.applies(context),
    onSelect: () => void runCommand(command, context),
  } satisfies MenuEntry;
}
