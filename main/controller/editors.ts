// Which windows run the editor, and which of them the console drives.
import { livePages, type Page } from '../../bridge/main/index.ts';
import { setPluginMode } from './plugins.ts';

const editing = new WeakSet<Page>();
/** The higher, the more recently its window had the focus. */
const focusRanks = new WeakMap<Page, number>();
let lastRank = 0;

export function setEditActive(page: Page, isActive: boolean): void {
  if (isActive) editing.add(page);
  else editing.delete(page);
}

/** The console's layout follows the window that has the focus. */
export function followFocus(focusedPageId: number | undefined): void {
  const focused = livePages().find(({ id }) => id === focusedPageId);
  if (focused) focusRanks.set(focused, ++lastRank);
  setPluginMode(focused && editing.has(focused) ? 'edit' : 'browse');
}

/**
 * The pages that get the console's input. Of the editors that is only the one that had the focus last, and never the
 * hidden one that a phone drives: "reset-all" must not reach stills that nobody looks at.
 */
export function controlledPages(): Page[] {
  const shown = livePages().filter(({ kind }) => kind !== 'remote-edit-worker');
  const rankOf = (page: Page) => focusRanks.get(page) ?? 0;
  const [front] = shown.filter((page) => editing.has(page)).sort((one, other) => rankOf(other) - rankOf(one));
  return shown.filter((page) => page === front || !editing.has(page));
}
