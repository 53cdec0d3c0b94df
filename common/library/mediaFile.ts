export type MediaType = 'still' | 'movie';

/** A media file of the library as the windows list it. */
export interface FileEntry {
  filePath: string;
  fileName: string;
  /** In bytes. */
  fileSize: number;
  /** Modification time in milliseconds, with its fraction. */
  mtime: number;
  /** In lower case, with its dot. */
  extension: string;
  /** The kind of file that the scanner names: "NRAW", "NEF", "JPEG" ... */
  codecType: string;
  mediaType: MediaType;
  /** Whether the file's root folder is out of reach. Known only to the start-up load. */
  isOffline?: boolean;
}

/** A file's row in the library's listing. */
export interface PersistedFileEntry extends Omit<FileEntry, 'isOffline'> {
  /** Names this version of the file; changes with its path, size and modification time. */
  hash: string;
  /** The registered root under which the file was found, not its parent folder. */
  folderPath: string;
  /** 1 once the cloud sync has sent the file's record in its present state. */
  synced: 0 | 1;
  /** 1 once the cloud sync has sent the file's thumbnail. */
  thumbSynced: 0 | 1;
}

/** What was read from a file, and made from it, when it was last seen. */
export interface CachedEntry {
  filePath: string;
  hash: string;
  fileSize: number;
  mtime: number;
  thumbPath: string | null;
  /** `FileMetadata` as JSON, with positions from GPX tracks but without capture-time overrides. */
  metadata: string | null;
  createdAt: number;
  accessedAt: number;
  /** 1 when the large preview needs no turning, null while that isn't known. */
  pixelsUpright: 0 | 1 | null;
  scrubReady: 0 | 1;
}
