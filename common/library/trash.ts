import type { MediaType } from './mediaFile.ts';

/** A file in the trash. */
export interface TrashEntry {
  id: number;
  originalPath: string;
  originalFolderPath: string;
  trashPath: string;
  trashUnitId: string;
  fileName: string;
  fileSize: number;
  mediaType: MediaType;
  /** The extension in capitals, without its dot. */
  codecType: string;
  deletedAt: number;
  /**
   * The id in the folder's marker, by which the folder is known again wherever it is. Null for a folder without a
   * marker.
   */
  folderId: string | null;
  /**
   * The name of the card that the file was on, if that was not the root's own card but another one at the same path.
   * Otherwise null.
   */
  foreignVolume: string | null;
  /** Where the trash is shown: how many files are hidden behind this one. Its `fileSize` then includes theirs. */
  hiddenCount?: number;
}

/** The files that were moved to the trash together. */
export interface TrashUnit {
  trashUnitId: string;
  deletedAt: number;
  fileCount: number;
  totalSize: number;
}

export interface TrashInfo {
  entries: TrashEntry[];
  units: TrashUnit[];
  totalSize: number;
}

/**
 * Whether the files to be deleted exceed the trash's limit, and which units would have to go for them, the oldest
 * first.
 */
export interface TrashOverflowCheck {
  exceedsLimit: boolean;
  limitGB: number;
  unitsToDelete: { trashUnitId: string; dateStr: string; fileCount: number; totalSize: number }[];
  totalPurgeFiles: number;
}

/** The same for files of the library, with the hidden files that go along. */
export interface TrashRoom extends TrashOverflowCheck {
  /** The size of all together. */
  bytes: number;
  hiddenCount: number;
}
