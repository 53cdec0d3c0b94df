// Phones name files by ids. An id leads to a path only while its still is in the library.
import { uniq } from 'es-toolkit';
import type { Outcome } from '../../../common/base/outcome.ts';
import type { RemoteFileId } from '../../../common/remote/library.ts';
import { getFileEntries } from '../../store/index.ts';
import { askCatalog } from './catalog.ts';
import { fileIdOf } from './stills.ts';

/** The paths of ids that were used before. These need not wait for the catalog, which may be busy with a listing. */
const knownPaths = new Map<RemoteFileId, string>();

/** The new paths of files, by the paths that they have left. Null for a file that has left the library. */
export type NewPaths = ReadonlyMap<string, string | null>;

/**
 * Phones may still use the id of a path that a file has left. This leads from that id to the file's new path, until
 * another file comes to the old one.
 */
const movedPaths = new Map<RemoteFileId, string>();

export function followIds(newPaths: NewPaths): void {
  const note = (id: RemoteFileId, newPath: string | null) =>
    newPath ? movedPaths.set(id, newPath) : movedPaths.delete(id);
  for (const [id, path] of movedPaths) if (newPaths.has(path)) note(id, newPaths.get(path) ?? null);
  for (const [path, newPath] of newPaths) {
    const id = fileIdOf(path);
    if (knownPaths.has(id)) note(id, newPath);
  }
}

export function idForPath(filePath: string): RemoteFileId {
  const id = fileIdOf(filePath);
  knownPaths.set(id, filePath);
  return id;
}

export async function resolveFilePath(id: unknown): Promise<string | null> {
  return (await resolveFilePaths([id]))[0] ?? null;
}

export async function resolveRemoteFilePathsFromIds(
  ids: unknown,
): Promise<Outcome<{ ok: true; filePaths: string[]; fileIds: RemoteFileId[] }>> {
  const filePaths = Array.isArray(ids) ? await resolveFilePaths(ids) : [];
  if (filePaths.length === 0) return { ok: false, error: 'No files selected' };
  return { ok: true, filePaths, fileIds: filePaths.map(fileIdOf) };
}

const isFileId = (value: unknown): value is RemoteFileId =>
  typeof value === 'string' && /^[\w-]{22}$/.test(value);

/** Each once, in the given order. */
async function resolveFilePaths(given: unknown[]): Promise<string[]> {
  const ids = [...new Set(given.filter(isFileId))];
  const unknown = ids.filter((id) => !knownPaths.has(id));
  if (unknown.length > 0)
    for (const found of await askCatalog('pathsOf', unknown)) if (found) idForPath(found);

  const places = ids.map((id) =>
    [knownPaths.get(id), movedPaths.get(id)].filter((path) => path !== undefined),
  );
  const stills = getFileEntries(places.flat()).filter(({ mediaType }) => mediaType === 'still');
  const listed = new Set(stills.map(({ filePath }) => filePath));
  return uniq(places.flatMap((paths) => paths.find((path) => listed.has(path)) ?? []));
}
