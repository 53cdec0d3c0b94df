import { realpath } from 'node:fs/promises';
import { foldName } from '../../common/base/paths.ts';

/**
 * A path with the letter case and the accents that its names have on the disk. Where case doesn't count, users may type
 * "c:\photos" for "C:\Photos", and macOS's dialogs can write "が" as two characters. The library would list the same
 * files a second time, without their marks.
 */
export async function spelledAsOnDisk(named: string): Promise<string> {
  const found = await realpath(named).catch(() => named);
  // A link or a mapped drive stays what the user has chosen.
  return foldName(found) === foldName(named) ? found : named;
}
