import { hasPathPrefix } from '../../../common/base/paths.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { FileStore } from '../../state/index.ts';

export type Scope = 'active-folder' | 'selection' | 'all';

type Library = Pick<FileStore, 'files' | 'selectedFiles' | 'activeFolder' | 'resolveVariantSourcePath'>;

/** The scopes that the user can choose from. The first one is chosen at the start. */
export function offeredScopes({
  activeFolder,
  selectedFiles,
}: Pick<Library, 'activeFolder' | 'selectedFiles'>): Scope[] {
  return [
    ...(activeFolder === null ? [] : (['active-folder'] as const)),
    ...(selectedFiles.size === 0 ? [] : (['selection'] as const)),
    'all',
  ];
}

/** The photos of a scope that can be read now. */
export function stillsIn(scope: Scope, library: Library): FileEntry[] {
  const isInScope = {
    'active-folder': ({ filePath }: FileEntry) =>
      library.activeFolder !== null && hasPathPrefix(filePath, library.activeFolder),
    selection: isSelected(library),
    all: () => true,
  }[scope];
  return library.files.filter((file) => file.mediaType === 'still' && !file.isOffline && isInScope(file));
}

export function countSelectedStills(library: Library): number {
  const isInSelection = isSelected(library);
  return library.files.filter((file) => file.mediaType === 'still' && isInSelection(file)).length;
}

/** An edit variant stands for its photo. */
function isSelected({ selectedFiles, resolveVariantSourcePath }: Library) {
  const selected = new Set([...selectedFiles].map(resolveVariantSourcePath));
  return ({ filePath }: FileEntry) => selected.has(filePath);
}
