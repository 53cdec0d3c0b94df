import type { FileStore } from './fileStore.ts';

/** What differs replaces what was there; a change to what is there already is none, and calls no subscriber. */
export type SetStore = (change: Partial<FileStore> | ((state: FileStore) => Partial<FileStore>)) => void;

/** Makes the part of the store that belongs to one concern. */
export type Slice<Part> = (set: SetStore, get: () => FileStore) => Part;
