import type { FileStore } from '../state/index.ts';
import { placeAfterStep, selectPlace } from './browsePlace.ts';
import { canView } from './canView.ts';
import type { Command } from './command.ts';
import { isPlayerShown, isViewerShown } from './viewerState.ts';

/** A step through the grid, with no viewer in front of it. */
const gridStep = (stepOf: (store: FileStore) => number): Pick<Command, 'applies' | 'run'> => ({
  applies: ({ store }) => !isViewerShown(store) && placeAfterStep(store, stepOf(store)) !== undefined,
  run({ store }) {
    const place = placeAfterStep(store, stepOf(store));
    if (place !== undefined) selectPlace(store, place);
  },
});

/** To the file before or after, in the grid or in the player. The still viewer moves itself. */
function neighbour(direction: -1 | 1): Pick<Command, 'applies' | 'run'> {
  const inGrid = gridStep(() => direction);
  return {
    applies: (context) => isPlayerShown(context.store) || (inGrid.applies?.(context) ?? true),
    run: (context) =>
      isPlayerShown(context.store) ? context.store.navigateViewer(direction) : inGrid.run(context),
  };
}

export const browsingCommands: readonly Command[] = [
  { id: 'nextFile', keys: ['ArrowRight'], controllerName: 'browse-next-image', ...neighbour(1) },
  { id: 'previousFile', keys: ['ArrowLeft'], controllerName: 'browse-prev-image', ...neighbour(-1) },
  { id: 'fileBelow', keys: ['ArrowDown'], ...gridStep(({ gridColumnCount }) => gridColumnCount) },
  { id: 'fileAbove', keys: ['ArrowUp'], ...gridStep(({ gridColumnCount }) => -gridColumnCount) },
  {
    id: 'view',
    keys: ['Space'],
    // The still viewer takes the key itself.
    applies: ({ store }) => store.stillPreviewPath === null,
    run({ store }) {
      const { viewerMode, selectedFile } = store;
      if (viewerMode) store.closeViewer();
      else if (selectedFile && canView(selectedFile.mediaType)) store.openViewer(selectedFile);
    },
  },
  {
    id: 'closePlayer',
    keys: ['Escape'],
    applies: ({ store }) => isPlayerShown(store),
    run: ({ store }) => store.closeViewer(),
  },
];
