import { type FileStore, getCurrentVisibleFiles } from '../state/index.ts';

/** The paths of cards, with all that closed stacks among them hold, as far as the filter shows it. */
export function withStackMembers(displayPaths: readonly string[], store: FileStore): string[] {
  const members = new Map<string, readonly string[]>();
  for (const { filePath, stackInfo } of getCurrentVisibleFiles(store))
    if (stackInfo && !stackInfo.isExpanded) members.set(filePath, stackInfo.memberFilePaths);
  return displayPaths.flatMap((path) => members.get(path) ?? path);
}
