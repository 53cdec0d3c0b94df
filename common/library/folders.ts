/** A root folder of the library. */
export interface PersistedFolder {
  id: number;
  folderPath: string;
  addedAt: number;
  /** End of the last complete scan. */
  lastScannedAt: number | null;
  /** Position in the folder panel, from 0. */
  sortOrder: number;
  /** Identifies the folder's volume under any mount name or drive letter; null until it could be read. */
  volumeUUID: string | null;
}

/** Where a folder was found again. What is stored for its files is at their new paths now. */
export interface FolderMove {
  oldPath: string;
  newPath: string;
  /**
   * Whether the roots at the old path, and in it, stay registered there, and only their files have moved. Otherwise a
   * root has moved with its own files, and each one inside it is reported separately.
   */
  rootsStay?: boolean;
}

/** A folder that carries a marker file, by which it is known again after it has moved. */
export interface ManagedFolder {
  folderId: string;
  folderPath: string;
  updatedAt: number;
  /** 1 when this library has made the marker. Libraries of other computers can share the disk, and need theirs. */
  isOwn: 0 | 1;
  /** The id of the folder that this one was copied from, as far as that was seen. */
  copyOf: string | null;
  /**
   * Where the folder was until it was found on another disk, or where its original was when the copy was found. Photos that are
   * restored there get the marks that they have here.
   */
  formerPath: string | null;
}
