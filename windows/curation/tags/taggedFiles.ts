import type { FileStore, Lookup } from '../../state/index.ts';

/** The files that are tagged: the selected ones, else the one that the details are about, else the one shown large. */
export function tagTargets({
  selectedFiles,
  selectedFile,
  stillPreviewPath,
}: Pick<FileStore, 'selectedFiles' | 'selectedFile' | 'stillPreviewPath'>): readonly string[] {
  if (selectedFiles.size > 0) return [...selectedFiles];
  const only = selectedFile?.filePath ?? stillPreviewPath;
  return only === null ? [] : [only];
}

/** How many of the files have each tag. */
export function countTags(
  filePaths: Iterable<string>,
  tagsOf: Lookup<readonly string[]>,
): ReadonlyMap<string, number> {
  const counts = new Map<string, number>();
  for (const filePath of filePaths)
    for (const tagId of tagsOf.get(filePath) ?? []) counts.set(tagId, (counts.get(tagId) ?? 0) + 1);
  return counts;
}
