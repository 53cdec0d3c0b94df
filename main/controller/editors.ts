// Which windows run the editor, and which the console drives.
import { partition } from 'es-toolkit';
import { livePages, type Page } from '../../bridge/main/index.ts';
import { setPluginMode } from './plugins.ts';

const editing = new WeakSet<Page>();
/** The ranks of pages: the higher, the more recently a page's window had the focus. */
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

/** The commands that both the browser and the viewer carry out on the photo that they show. */
const IS_FOR_SHOWN_PHOTO = /^(browse-(next|prev)-image|open-edit|(rate|rating|label)-.+)$/;

/**
 * The pages that get the console's input. Of the editors, only the one that had the focus last gets it, and never the
 * hidden one that a phone drives: "reset-all" must not reach stills that nobody looks at. Of the other windows, too,
 * only one steps and marks.
 */
export function controlledPages(command = ''): Page[] {
  const rankOf = (page: Page) => focusRanks.get(page) ?? 0;
  const lastFocusedFirst = livePages()
    .filter(({ kind }) => kind !== 'remote-edit-worker')
    .sort((one, other) => rankOf(other) - rankOf(one));
  const [editors, others] = partition(lastFocusedFirst, (page) => editing.has(page));
  return [...editors.slice(0, 1), ...(IS_FOR_SHOWN_PHOTO.test(command) ? others.slice(0, 1) : others)];
}
