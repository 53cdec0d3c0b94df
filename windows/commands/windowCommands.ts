/*
 * Lists the commands that act on the window as a whole: thumbnail size, selecting everything,
 * panels, rescanning and stacks, along with opening the editor for a single still. Each reads the
 * store from the context that it is run with, so a repeated key starts from the size that the
 * context then holds.
 */
import { getCurrentVisibleFiles, getStackedDisplayFiles, rescanFolders } from '../state/index.ts';
import type { Command } from './command.ts';

const THUMBNAIL_STEP = 40;

/**
 * Has no id, key or label, so that a command can spread it and add its own, as `edit` does below.
 * Without a file, `applies` compares undefined with `still` and fails.
 */
export const openEditor: Pick<Command, 'applies' | 'run'> = {
  applies: ({ file }) => file?.mediaType === 'still',
  run: ({ store, file }) => file && store.openPreviewForFile(file.filePath, 'edit'),
};

/** Commands of the main window that also work while the viewer is shown. */
export const windowCommands: readonly Command[] = [
  {
    id: 'largerThumbnails',
    keys: ['Mod+=', 'Mod++'],
    repeats: true,
    run: ({ store }) => store.setThumbSize(store.thumbSize + THUMBNAIL_STEP),
  },
  {
    id: 'smallerThumbnails',
    keys: ['Mod+-'],
    repeats: true,
    run: ({ store }) => store.setThumbSize(store.thumbSize - THUMBNAIL_STEP),
  },
  { id: 'selectAll', keys: ['Mod+A'], run: ({ store }) => store.selectAll(getCurrentVisibleFiles(store)) },
  {
    id: 'folderPanel',
    label: 'toolbar.folderPanel',
    keys: ['Mod+F'],
    run: ({ store }) => store.toggleFolderPanel(),
  },
  {
    id: 'detailsPanel',
    label: 'toolbar.detailsPanel',
    keys: ['Mod+P'],
    run: ({ store }) => store.toggleMetaPanel(),
  },
  {
    id: 'rescan',
    label: 'file.rescan',
    keys: ['Mod+R'],
    run: ({ store }) => rescanFolders(store.currentFolders),
  },
  { id: 'edit', label: 'file.edit', keys: ['Mod+E'], ...openEditor },
  {
    id: 'toggleStacks',
    controllerName: 'stack-toggle-all',
    run({ store }) {
      // A single collapsed stack is enough to expand them all; only when none is collapsed does
      // the command collapse them. Files without `stackInfo` yield undefined, not false, and so
      // don't count.
      const isCollapsed = getStackedDisplayFiles(store).some(
        ({ stackInfo }) => stackInfo?.isExpanded === false,
      );
      store.setVisibleMediaStacksExpanded(isCollapsed);
    },
  },
  {
    id: 'expandStacks',
    label: 'stack.expandAll',
    controllerName: 'stack-expand-all',
    run: ({ store }) => store.setVisibleMediaStacksExpanded(true),
  },
  {
    id: 'collapseStacks',
    label: 'stack.collapseAll',
    controllerName: 'stack-collapse-all',
    run: ({ store }) => store.setVisibleMediaStacksExpanded(false),
  },
];
