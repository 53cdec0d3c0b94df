export type FilesChanged = (filePaths: string[]) => void;

const listeners: FilesChanged[] = [];

/**
 * Hands over files whose content has changed since they were last listed, when their root has been scanned. What was
 * read from them and made from them is forgotten by then, and windows wait for the new.
 */
export function onFilesChanged(listener: FilesChanged): void {
  listeners.push(listener);
}

export function tellOfChangedFiles(filePaths: string[]): void {
  if (filePaths.length > 0) for (const listener of listeners) listener(filePaths);
}
