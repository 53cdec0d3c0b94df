import { inBackground } from '../state/index.ts';
import type { Command } from './command.ts';
import { type CommandContext, selectionContext } from './commandContext.ts';

/** Does what the command is for, where it applies. Answers whether it did. */
export function runCommand(command: Command, context: CommandContext = selectionContext()): boolean {
  if (command.applies && !command.applies(context)) return false;
  const work = command.run(context);
  if (work instanceof Promise) inBackground(work);
  return true;
}
