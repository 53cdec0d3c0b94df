import type { LabelKey } from '../i18n/index.ts';
import type { CommandContext } from './commandContext.ts';

/** Something that the user can have done. Keyboard, menus and controller all run the same entry. */
export interface Command {
  readonly id: string;
  /** Its name in menus and tooltips. */
  readonly label?: LabelKey;
  /**
   * The keys that run it, as `Mod+Shift+B`, the one to show first. `Mod` is Command on macOS and Control elsewhere. Names
   * are those of `KeyboardEvent.key`, letters in capitals, and `Space`.
   */
  readonly keys?: readonly string[];
  /** What a controller calls it. */
  readonly controllerName?: string;
  /** Whether there is something to do. Until then a menu greys it out, and its keys do what they usually do. */
  readonly applies?: (context: CommandContext) => boolean;
  /** May answer a promise. Should that fail, the user is told. */
  readonly run: (context: CommandContext) => unknown;
}
