import { create } from 'zustand';
import { type DerivedPaths, derivedPaths } from './derivedPaths.ts';
import { type EditVariants, editVariants } from './editVariants.ts';
import { type ExportQueue, exportQueue } from './exportQueue.ts';
import { type FileList, fileList } from './fileList.ts';
import { type FileReports, fileReports } from './fileReports.ts';
import { type Filters, filters } from './filters.ts';
import { type Luts, luts } from './luts.ts';
import { type Marks, marks } from './marks.ts';
import { mergeIfChanged } from './mergeIfChanged.ts';
import { type SavedRecords, savedRecords } from './savedRecords.ts';
import { type ScanRecovery, scanRecovery } from './scanRecovery.ts';
import { type Selection, selection } from './selection.ts';
import { type Services, services } from './services.ts';
import { settleRatings } from './settleRatings.ts';
import type { SetStore } from './slice.ts';
import { type Stacks, stacks } from './stacks.ts';
import { type Trash, trash } from './trash.ts';
import { type Viewer, viewer } from './viewer.ts';
import { type ViewSettings, viewSettings } from './viewSettings.ts';

/** A window's working copy of the library, and all that it shows of it. */
export type FileStore = FileList &
  ScanRecovery &
  FileReports &
  SavedRecords &
  Marks &
  Luts &
  DerivedPaths &
  Filters &
  ViewSettings &
  Stacks &
  EditVariants &
  Selection &
  Viewer &
  Trash &
  Services &
  ExportQueue;

declare global {
  /** How often this module was set up in the page: a reload during development does it again. */
  var __kivoFileStoreGeneration: unknown;
  /** For looking into a running window, and for its tests. */
  var __kivoFileStore: Pick<typeof useFileStore, 'getState' | 'setState'> | undefined;
}

const before = globalThis.__kivoFileStoreGeneration;
const generation = (typeof before === 'number' ? before : 0) + 1;
globalThis.__kivoFileStoreGeneration = generation;

/** Distinguishes this store from one created before a hot reload. */
export const getFileStoreGeneration = () => generation;

export const useFileStore = create<FileStore>()((replace, get, api) => {
  const set: SetStore = (change) =>
    replace((state) => mergeIfChanged(state, typeof change === 'function' ? change(state) : change));
  api.setState = set;

  return {
    ...fileList(set, get),
    ...scanRecovery(set, get),
    ...fileReports(set, get),
    ...savedRecords(set, get),
    ...marks(set, get),
    ...luts(set, get),
    ...derivedPaths(set, get),
    ...filters(set, get),
    ...viewSettings(set, get),
    ...stacks(set, get),
    ...editVariants(set, get),
    ...selection(set, get),
    ...viewer(set, get),
    ...trash(set, get),
    ...services(set, get),
    ...exportQueue(set, get),
  };
});

useFileStore.subscribe((state, before) => useFileStore.setState(settleRatings(state, before)));

globalThis.__kivoFileStore = { getState: useFileStore.getState, setState: useFileStore.setState };
