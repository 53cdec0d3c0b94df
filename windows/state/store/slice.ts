import type { FileStore } from './fileStore.ts';

/** Merges a change into the store. Subscribers are not called when no field differs. */
export type SetStore = (change: Partial<FileStore> | ((state: FileStore) => Partial<FileStore>)) => void;

/** Makes the part of the store that belongs to one concern. */
export type Slice<Part> = (set: SetStore, get: () => FileStore) => Part;
