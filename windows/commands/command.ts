import type { LoupedeckKnobDelta } from '../../bridge/contract/controller.ts';
import type { LabelKey } from '../i18n/index.ts';
import { inBackground } from '../state/index.ts';
import { type CommandContext, selectionContext } from './commandContext.ts';

/** An action that the user can trigger. Keyboard, menus and controller all run the same entry. */
export interface Command<Context = CommandContext> {
  readonly id: string;
  /** Its name in menus and tooltips. */
  readonly label?: LabelKey;
  /**
   * The keys that run it, as `Mod+Shift+B`, the one to show first. `Mod` is Command on macOS and Control elsewhere. Names
   * are those of `KeyboardEvent.key`, letters in capitals, and `Space`.
   */
  readonly keys?: readonly string[];
  /** The id of a command of the same scope that has the same keys on purpose, because the two never apply together. */
  readonly sharesKeysWith?: string;
  /** What a controller calls it. */
  readonly controllerName?: string;
  /** The controller's knob that runs it when turned. */
  readonly knobTurn?: string;
  /** The controller's knob that runs it when pressed. */
  readonly knobPress?: string;
  /** Whether there is something to do. Until then a menu greys it out, and its keys do what they usually do. */
  readonly applies?: (context: Context) => boolean;
  /**
   * Whether it runs again and again while its key is held. That suits steps and sizes; a toggle would end up at random.
   */
  readonly repeats?: boolean;
  /** May return a promise. If that rejects, the user sees the error. */
  readonly run: (context: Context, input: CommandInput) => unknown;
  /**
   * Makes it a command that lasts while its key is held: called when the key goes up, the window loses the focus or the
   * screen closes.
   */
  readonly release?: (context: Context) => void;
}

/** How a command was asked for. */
export interface CommandInput {
  /** The ticks by which a knob was turned, with their sign; 0 for anything but a turn. */
  readonly delta: number;
  readonly modifiers: LoupedeckKnobDelta['modifiers'];
}

export const PLAIN_INPUT: CommandInput = { delta: 0, modifiers: {} };

export const isApplicable = <Context>({ applies }: Command<Context>, context: Context) =>
  applies?.(context) ?? true;

/** Runs the command if it applies. Returns whether it did. */
export function runCommand<Context>(
  command: Command<Context>,
  context: Context,
  input = PLAIN_INPUT,
): boolean {
  if (!isApplicable(command, context)) return false;
  const work = command.run(context, input);
  if (work instanceof Promise) inBackground(work);
  return true;
}

/** Runs a command for the selected files, as a button of the browser does. */
export const runOnSelection = (command: Command) => runCommand(command, selectionContext());
