import { randomUUID } from 'node:crypto';
import { readFile, rm, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { SingleFlight } from '../../common/base/singleFlight.ts';
import type { ManagedFolder } from '../../common/library/folders.ts';
import { getManagedFolderById } from '../store/index.ts';

/** A small file in a folder. By its id the folder is known again after it has moved. */
export interface FolderMarker {
  version: number;
  folderId: string;
  createdAt: string;
}

export const KIVOMA_MARKER_FILE_NAME = 'kivoma.dat';
const getFolderMarkerPath = (folderPath: string) => path.join(folderPath, KIVOMA_MARKER_FILE_NAME);

/** Null when there is none, or none that can be understood. */
export async function readFolderMarker(folderPath: string): Promise<FolderMarker | null> {
  try {
    return parseMarker(JSON.parse(await readFile(getFolderMarkerPath(folderPath), 'utf8')));
  } catch {
    return null;
  }
}

const making = new SingleFlight<FolderMarker | null>();

/** The folder's marker, made if it is missing. Null where nothing can be written. */
export function ensureFolderMarker(folderPath: string): Promise<FolderMarker | null> {
  // A new root is registered and scanned at the same time. Both must find the same id.
  return making.run(folderPath, () => readOrMakeMarker(folderPath));
}

async function readOrMakeMarker(folderPath: string): Promise<FolderMarker | null> {
  return (await readFolderMarker(folderPath)) ?? makeFolderMarker(folderPath);
}

/** Writes a new marker over the folder's own, if it has one. Null where nothing can be written. */
export async function makeFolderMarker(folderPath: string): Promise<FolderMarker | null> {
  const marker = { version: 1, folderId: randomUUID(), createdAt: new Date().toISOString() };
  try {
    await writeFile(getFolderMarkerPath(folderPath), JSON.stringify(marker, null, 2));
    return marker;
  } catch {
    return null;
  }
}

/** Deletes the markers of folders that left the library, unless the folder at the path is another one by now. */
export async function deleteFolderMarkers(folders: readonly ManagedFolder[]): Promise<void> {
  for (const { folderId, folderPath } of folders) {
    const marker = await readFolderMarker(folderPath);
    const isLeftOver = marker?.folderId === folderId && !getManagedFolderById(folderId);
    if (isLeftOver) await rm(getFolderMarkerPath(folderPath)).catch(() => {});
  }
}

function parseMarker(stored: unknown): FolderMarker | null {
  if (typeof stored !== 'object' || stored === null) return null;
  if (!('version' in stored && 'folderId' in stored && 'createdAt' in stored)) return null;
  const { version, folderId, createdAt } = stored;
  if (typeof version !== 'number' || typeof folderId !== 'string' || typeof createdAt !== 'string')
    return null;
  return folderId && createdAt ? { version, folderId, createdAt } : null;
}
