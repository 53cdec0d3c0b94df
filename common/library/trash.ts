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
  /** By its marker, the folder is known again wherever it is. Null for one without. */
  folderId: string | null;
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

/** Whether more files still fit, and which units would have to go for them, the oldest first. */
export interface TrashOverflowCheck {
  exceedsLimit: boolean;
  limitGB: number;
  unitsToDelete: { trashUnitId: string; dateStr: string; fileCount: number; totalSize: number }[];
  totalPurgeFiles: number;
}
