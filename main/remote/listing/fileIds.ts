// Files travel under ids. Only that of a still which is in the library now leads to a path.
import type { Outcome } from '../../../common/base/outcome.ts';
import type { RemoteFileId } from '../../../common/remote/library.ts';
import { getFileEntries } from '../../store/index.ts';
import { askCatalog } from './catalog.ts';
import { fileIdOf } from './stills.ts';

/** Those that were used, which then need not wait for the catalog while it makes a listing. */
const knownPaths = new Map<RemoteFileId, string>();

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

  const paths = ids.flatMap((id) => knownPaths.get(id) ?? []);
  const stills = getFileEntries(paths).filter(({ mediaType }) => mediaType === 'still');
  const listed = new Set(stills.map(({ filePath }) => filePath));
  return paths.filter((path) => listed.has(path));
}
