type FilesChanged = (filePaths: string[]) => void;

const listeners: FilesChanged[] = [];

/**
 * Calls the listener after the scan of a root, with the files whose content has changed. Their cached metadata and
 * thumbnails are already cleared, and the windows wait for new ones.
 */
export function onFilesChanged(listener: FilesChanged): void {
  listeners.push(listener);
}

export function emitFilesChanged(filePaths: string[]): void {
  if (filePaths.length > 0) for (const listener of listeners) listener(filePaths);
}
