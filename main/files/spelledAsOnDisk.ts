import { realpath } from 'node:fs/promises';

/**
 * A path with the letter case that its names have on the disk. Where case doesn't count, users may type "c:\photos" for
 * "C:\Photos", and the library would list the same files a second time, without their marks.
 */
export async function spelledAsOnDisk(named: string): Promise<string> {
  const found = await realpath(named).catch(() => named);
  // A link or a mapped drive stays what the user has chosen.
  return found.toLowerCase() === named.toLowerCase() ? found : named;
}
