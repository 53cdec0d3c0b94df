/*
 * Turns a command into a menu entry. Label, shortcut and disabled state are worked out once, when
 * the entry is built; selecting it later runs the command with that same context, not with a newer
 * one.
 */
import type { Translate } from '../i18n/index.ts';
import { useFileStore } from '../state/index.ts';
import type { MenuEntry } from '../ui/index.ts';
import { type Command, isApplicable, runCommand } from './command.ts';
import { keysOf } from './keyPress.ts';

type LabelledCommand<Context> = Command<Context> & Required<Pick<Command, 'label'>>;

/** A command as a menu shows it. */
export function menuCommand<Context>(command: LabelledCommand<Context>, t: Translate, context: Context) {
  return {
    label: t(command.label),
    shortcut: keysOf(command, useFileStore.getState().customTagSettings)[0],
    disabled: !isApplicable(command, context),
    onSelect: () => void runCommand(command, context),
  } satisfies MenuEntry;
}
