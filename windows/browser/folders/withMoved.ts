/** The folders with one of them at the place where another stands now: behind it on the way down, before it on the way up. */
export function withMoved(folders: readonly string[], moved: string, target: string): string[] {
  return folders.filter((folder) => folder !== moved).toSpliced(folders.indexOf(target), 0, moved);
}
