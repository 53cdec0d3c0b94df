import type { FileEntry } from './mediaFile.ts';

/** A file's size and time, as the system reports them. */
export interface SeenVersion {
  size: number;
  mtimeMs: number;
}

/** Not every disk, nor the database, keeps the fractions of a millisecond. */
const SAME_TIME_MS = 1;
/** FAT disks keep local time: when summer time begins or ends, Windows reports all their files as so much older or newer. */
const SUMMER_TIME_MS = 3_600_000;

/** Whether a file is still the one that was seen with this size and time. */
export function sameSourceVersion(
  { size, mtimeMs }: SeenVersion,
  expectedSize: number,
  expectedMtimeMs?: number | null,
): boolean {
  const apartMs = Math.abs(mtimeMs - (expectedMtimeMs ?? mtimeMs));
  return size === expectedSize && [0, SUMMER_TIME_MS].some((ms) => Math.abs(apartMs - ms) < SAME_TIME_MS);
}

type StoredVersion = Pick<FileEntry, 'fileSize' | 'mtime'>;

/** The same question, for sizes and times as the library stores them. */
export const isSameVersion = (known: StoredVersion, { fileSize, mtime }: StoredVersion): boolean =>
  sameSourceVersion({ size: fileSize, mtimeMs: mtime }, known.fileSize, known.mtime);
