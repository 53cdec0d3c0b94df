/*
 * Puts together the section for a single photo: the photo area, the paging buttons and the
 * controls of the current mode. The controls of both modes are built once, and the mode decides
 * which of them show. Zoom choices go through `setZoomPreference` into `view`, from which the
 * photo area derives its zoom.
 */
import './viewer.css';
import { range } from 'es-toolkit';
import { createEditPanel } from '../edit/editPanel.ts';
import { library } from '../library/libraryState.ts';
import { createMarkingPanel } from '../marks/markingPanel.ts';
import { box, button, element, named, selectOf, shownWhen, toggle } from '../page/elements.ts';
import { neighbourOfShown, selectAdjacent } from '../page/navigation.ts';
import { MAX_ZOOM } from '../page/preferences.ts';
import { isEditMode, isLibraryMode, isPreviewMode, screen } from '../page/screen.ts';
import { watch } from '../page/state.ts';
import { createPhotoArea } from './photoArea.ts';
import { setZoomPreference, view } from './view.ts';

/**
 * Counted in halves, since `range` leaves out its end: 2 becomes 'Fit' with the value '1', 3
 * becomes '1.5x', and the last is `MAX_ZOOM` itself.
 */
const PREVIEW_ZOOM_OPTIONS = range(2, 2 * MAX_ZOOM + 1).map(
  (halves) => [String(halves / 2), halves === 2 ? 'Fit' : `${(halves / 2).toFixed(1)}x`] as const,
);

export function createViewer(): HTMLElement {
  const panel = box(
    'viewer-panel',
    box('button-row paging', pagingButton(-1, 'Previous', '◀'), pagingButton(1, 'Next', '▶')),
    shownWhen(isPreviewMode, box('preview-controls', createMarkingPanel(), createZoomControls())),
    shownWhen(isEditMode, createEditPanel()),
  );
  return shownWhen(
    () => !isLibraryMode(),
    element('section', { className: 'viewer' }, createPhotoArea(), panel),
  );
}

function pagingButton(step: -1 | 1, name: string, arrow: string): HTMLElement {
  // Without the selector that follows it, an iPhone draws the arrow as an emoji.
  const made = button({ ...named(name), onclick: () => selectAdjacent(step) }, `${arrow}\uFE0E`);
  // The handler ignores the selected values; they are named because a change of the list or of the
  // shown file can change whether there is a neighbour.
  watch(
    () => [library.files, screen.file?.id],
    () => made.toggleAttribute('disabled', !neighbourOfShown(step)),
  );
  return made;
}

/**
 * The default zoom can lie between the options when it comes from the desktop's percentage. For
 * 1.75, 3.5 - 0.5 gives 3 and so '1.5', where ordinary rounding would give '2'.
 */
function createZoomControls(): HTMLElement {
  // Between two options, the lower.
  const nearestOption = () => String(Math.ceil(2 * view.defaultZoom - 0.5) / 2);
  return box(
    'button-row',
    toggle(() => view.autoZoom, { onclick: () => setZoomPreference({ autoZoom: !view.autoZoom }) }, 'Auto'),
    toggle(() => view.centerAf, { onclick: () => setZoomPreference({ centerAf: !view.centerAf }) }, 'AF'),
    selectOf('Zoom', PREVIEW_ZOOM_OPTIONS, nearestOption, (zoom) =>
      setZoomPreference({ defaultZoom: Number(zoom) }),
    ),
  );
}
