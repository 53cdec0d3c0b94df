/** A file's size and time, as the system reports them. */
export interface SeenVersion {
  size: number;
  mtimeMs: number;
}

/** Not every disk, nor the database, keeps the fractions of a millisecond. */
const SAME_TIME_MS = 1;

/** Whether a file is still the one that was seen with this size and time. */
export function sameSourceVersion(
  { size, mtimeMs }: SeenVersion,
  expectedSize: number,
  expectedMtimeMs?: number | null,
): boolean {
  return size === expectedSize && Math.abs(mtimeMs - (expectedMtimeMs ?? mtimeMs)) < SAME_TIME_MS;
}
