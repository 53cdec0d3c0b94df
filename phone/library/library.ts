import './library.css';
import { bound, box, element } from '../page/elements.ts';
import { isLibraryMode } from '../page/screen.ts';
import { watch } from '../page/state.ts';
import { createFolderButton, createSortButton } from './choiceSheets.ts';
import { createGrid } from './grid.ts';
import { library } from './libraryState.ts';
import { createPullStrip } from './pullToRefresh.ts';

/** The library stays laid out beneath an open photo, so that it keeps its scroll position and its pictures. */
export function createLibrary(): HTMLElement {
  const section = element('section', { className: 'library' });
  section.append(
    createPullStrip(section),
    box('library-choices', createFolderButton(), createSortButton()),
    ...createGrid(),
  );
  watch(
    () => [library.activeFolder, library.sortKey, JSON.stringify(library.activeFilters)],
    () => section.scrollTo(0, 0),
  );
  return bound(section, () => ({ inert: !isLibraryMode() }));
}
