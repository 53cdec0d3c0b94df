import { REMOTE_ICON_PATH } from '../../common/remote/routes.ts';
import { createFilterButton } from '../filter/filterSheet.ts';
import { exportPhotos, idsToExport } from '../library/desktopJobs.ts';
import { cycleGridSize } from '../library/grid.ts';
import { library, libraryText } from '../library/libraryState.ts';
import { toggleSelectionMode } from '../library/selection.ts';
import { connection } from '../server/socket.ts';
import { fileMeta, toggleExifOverlay } from '../viewer/fileMeta.ts';
import { bound, box, button, element, icon, named, shownWhen, span, toggle } from './elements.ts';
import { backToLibrary, enterEditMode, togglePreviewEditMode } from './navigation.ts';
import { isLibraryMode, isPreviewMode, screen } from './screen.ts';
import { DISCONNECTED, restoreHeaderStatus, status } from './status.ts';
import { createDoubleTap } from './taps.ts';

const isPhotoShown = () => !isLibraryMode();

export function createHeader(): HTMLElement {
  const select = toggle(() => library.isSelecting, { title: 'Select', onclick: toggleSelectionMode });
  return element(
    'header',
    { className: 'top-bar' },
    shownWhen(
      isPhotoShown,
      button({ ...named('Back'), className: 'plain', onclick: backToLibrary }, icon('back')),
    ),
    createBrand(),
    shownWhen(isLibraryMode, createFilterButton()),
    shownWhen(isLibraryMode, button({ ...named('Thumbnail size'), onclick: cycleGridSize }, icon('grid'))),
    bound(select, () => ({ hidden: isPhotoShown(), textContent: library.isSelecting ? 'Cls' : 'Sel' })),
    shownWhen(isPreviewMode, button({ title: 'Edit', onclick: enterEditMode }, 'Edit')),
    createExportButton(),
    shownWhen(
      isPhotoShown,
      toggle(() => fileMeta.isOverlayOn, { ...named('EXIF'), onclick: toggleExifOverlay }, 'i'),
    ),
    createNotice(),
  );
}

function createBrand(): HTMLElement {
  const statusLine = bound(element('span', { id: 'currentName' }), () => ({
    textContent: restingText(),
    className: connection.isOpen ? '' : 'is-failure',
  }));
  const brand = box(
    'brand',
    element('img', { src: REMOTE_ICON_PATH, alt: '' }),
    box('brand-texts', span('brand-name', 'Kivoma Remote'), statusLine),
  );
  const doubleTap = createDoubleTap(360, 32, togglePreviewEditMode);
  brand.onpointerup = doubleTap.tap;
  brand.ondblclick = doubleTap.doubleClick;
  brand.onkeydown = (event) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    event.stopPropagation();
    togglePreviewEditMode();
  };
  return bound(brand, () =>
    isPhotoShown()
      ? { role: 'button', tabIndex: 0, title: 'Double tap to switch Preview/Edit' }
      : { role: null, tabIndex: -1, title: '' },
  );
}

function restingText(): string {
  if (!connection.isOpen) return DISCONNECTED;
  if (isPhotoShown() && screen.file) return screen.file.name;
  return library.isLoaded ? libraryText() : 'Connected';
}

/** Below the bar, where a whole sentence has room. A tap dismisses it. */
function createNotice(): HTMLElement {
  return bound(element('div', { role: 'status', onclick: restoreHeaderStatus }), () => ({
    hidden: !status.notice,
    textContent: status.notice?.text ?? '',
    className: status.notice?.isFailure ? 'notice is-failure' : 'notice',
  }));
}

function createExportButton(): HTMLElement {
  return bound(button({ title: 'Export', onclick: exportPhotos }), () => {
    const count = idsToExport().size;
    return { disabled: count === 0, textContent: isLibraryMode() && count > 0 ? `Exp ${count}` : 'Exp' };
  });
}
