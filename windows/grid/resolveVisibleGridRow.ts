/** The row in which a file stands, or null when it isn't in the list. */
export function resolveVisibleGridRow(
  filePath: string,
  visibleFiles: readonly { filePath: string }[],
  columnCount: number,
): number | null {
  if (columnCount < 1) return null;
  const index = visibleFiles.findIndex((file) => file.filePath === filePath);
  return index < 0 ? null : Math.floor(index / columnCount);
}
