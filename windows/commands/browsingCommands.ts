/*
 * Defines the commands that step through the files and open one, for the grid and for the player.
 * Both scopes build their steps from `NEXT_FILE` and `PREVIOUS_FILE`, so the ids, keys and
 * controller names stay the same while `applies` and `run` differ.
 */
import type { FileStore } from '../state/index.ts';
import type { Command } from './command.ts';
import type { CommandContext } from './commandContext.ts';
import { indexAfterStep, selectIndex } from './selectedIndex.ts';
import { isPlayerShown } from './viewerState.ts';
import { openEditor } from './windowCommands.ts';

const NEXT_FILE = {
  id: 'nextFile',
  keys: ['ArrowRight'],
  controllerName: 'browse-next-image',
  repeats: true,
};
const PREVIOUS_FILE = {
  id: 'previousFile',
  keys: ['ArrowLeft'],
  controllerName: 'browse-prev-image',
  repeats: true,
};

/**
 * The step is a function of the store because the number of columns can change: it is read anew
 * whenever the command is checked or run. A step that leads nowhere makes the command not apply,
 * which leaves the key its usual effect.
 */
const gridStep = (stepOf: (store: FileStore) => number): Pick<Command, 'applies' | 'run'> => ({
  applies: ({ store }) => indexAfterStep(store, stepOf(store)) !== undefined,
  run({ store }) {
    const index = indexAfterStep(store, stepOf(store));
    if (index !== undefined) selectIndex(store, index);
  },
});

export const browsingCommands: readonly Command[] = [
  { ...NEXT_FILE, ...gridStep(() => 1) },
  { ...PREVIOUS_FILE, ...gridStep(() => -1) },
  {
    id: 'fileBelow',
    keys: ['ArrowDown'],
    repeats: true,
    ...gridStep(({ gridColumnCount }) => gridColumnCount),
  },
  {
    id: 'fileAbove',
    keys: ['ArrowUp'],
    repeats: true,
    ...gridStep(({ gridColumnCount }) => -gridColumnCount),
  },
  {
    id: 'view',
    keys: ['Space'],
    // Without `applies` the command counts as run even when no file is selected and nothing opens.
    run({ store }) {
      const { selectedFile } = store;
      if (selectedFile) store.openViewer(selectedFile);
    },
  },
  { id: 'editFromController', controllerName: 'open-edit', ...openEditor },
];

const isPlaying = ({ store }: CommandContext) => isPlayerShown(store);

/** For the viewer's scope, while a clip plays in the player's own window. */
export const playerCommands: readonly Command[] = [
  { ...NEXT_FILE, applies: isPlaying, run: ({ store }) => store.navigateViewer(1) },
  { ...PREVIOUS_FILE, applies: isPlaying, run: ({ store }) => store.navigateViewer(-1) },
  {
    id: 'closePlayer',
    keys: ['Space', 'Escape'],
    // Also while the player is still starting.
    applies: ({ store }) => store.stillPreviewPath === null,
    run: ({ store }) => store.closeViewer(),
  },
];
