/** A root folder of the library. */
export interface PersistedFolder {
  id: number;
  folderPath: string;
  addedAt: number;
  /** End of the last complete scan. */
  lastScannedAt: number | null;
  /** Position in the folder panel, from 0. */
  sortOrder: number;
  /** Tells the folder's volume under any mount name or drive letter; null until it could be read. */
  volumeUUID: string | null;
}

/** A folder that carries a marker file, by which it is known again after it has moved. */
export interface ManagedFolder {
  folderId: string;
  folderPath: string;
  updatedAt: number;
}
