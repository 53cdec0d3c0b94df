import { foldName } from '../base/paths.ts';
import { extensionOf, RAW_EXTENSIONS, STILL_RAW_EXTENSIONS } from './mediaKinds.ts';

const STILL_JPEG_EXTENSIONS = ['.jpg', '.jpeg'];

/** What the name of a proxy can have behind that of its RAW clip. */
export const PROXY_ENDING = /_proxy(?=\.mp4$)/i;

/**
 * Finds the given files that a RAW file of the same name hides, each with that RAW file: proxies of RAW clips and, unless
 * they are wanted, JPEGs of RAW stills.
 */
export function findSidecars(filePaths: readonly string[], showJpegs: boolean): Map<string, string> {
  const rawClips = new Map<string, string>();
  const rawStills = new Map<string, string>();
  for (const filePath of filePaths) {
    const extension = extensionOf(filePath);
    if (RAW_EXTENSIONS.includes(extension)) rawClips.set(shotInFolder(filePath), filePath);
    else if (STILL_RAW_EXTENSIONS.includes(extension)) rawStills.set(shotInFolder(filePath), filePath);
  }

  const sidecars = new Map<string, string>();
  for (const filePath of filePaths) {
    const extension = extensionOf(filePath);
    let raw: string | undefined;
    if (extension === '.mp4' && rawClips.size > 0)
      raw =
        rawClips.get(shotInFolder(filePath)) ??
        rawClips.get(shotInFolder(filePath.replace(PROXY_ENDING, '')));
    else if (!showJpegs && rawStills.size > 0 && STILL_JPEG_EXTENSIONS.includes(extension))
      raw = rawStills.get(shotInFolder(filePath));
    if (raw) sidecars.set(filePath, raw);
  }
  return sidecars;
}

/** What all files of a shot have in common: their folder and the name without its extension. */
export const shotInFolder = (filePath: string) => filePath.slice(0, nameStart(filePath)) + shotOf(filePath);

const nameStart = (filePath: string) => Math.max(filePath.lastIndexOf('/'), filePath.lastIndexOf('\\')) + 1;

/**
 * The name without its extension. Cameras and card readers differ in the letter case of names, not of folders, and old Macs
 * and archives in how they write accents.
 */
export const shotOf = (filePath: string) =>
  foldName(filePath.slice(nameStart(filePath), filePath.lastIndexOf('.')));
