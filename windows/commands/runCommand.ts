import type { Command } from './command.ts';
import { type CommandContext, selectionContext } from './commandContext.ts';

/** Does what the command is for, where it applies. Answers whether it did. */
export function runCommand(command: Command, context: CommandContext = selectionContext()): boolean {
  if (command.applies && !command.applies(context)) return false;
  command.run(context);
  return true;
}
