import type { CommandContext } from '../../commands/index.ts';
import { type DisplayFileEntry, useFileStore } from '../../state/index.ts';

/**
 * What the menu of a card is about. Its commands run later than the menu is drawn, so they read the store at that time.
 */
export const cardContext = (file: DisplayFileEntry): CommandContext => ({
  get store() {
    return useFileStore.getState();
  },
  file,
  targets: [...useFileStore.getState().selectedFiles],
});
