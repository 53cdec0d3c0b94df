import { lstat, stat } from 'node:fs/promises';

/** A link counts, also one that leads nowhere: its name is taken. */
export const exists = (filePath: string) =>
  lstat(filePath).then(
    () => true,
    () => false,
  );

/** Whether two paths lead to one file, as they may by letter case, through a link or over a second mount. */
export async function isSameFile(onePath: string, otherPath: string): Promise<boolean> {
  const statusOf = (filePath: string) => stat(filePath, { bigint: true }).catch(() => null);
  const [one, other] = await Promise.all([statusOf(onePath), statusOf(otherPath)]);
  if (!one || !other || one.dev !== other.dev || one.ino !== other.ino) return false;
  // Some network shares give all their files the same number.
  return one.size === other.size && one.mtimeNs === other.mtimeNs;
}
