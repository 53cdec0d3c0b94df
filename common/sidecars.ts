import { extensionOf, RAW_CLIPS, RAW_STILLS } from './mediaKinds.ts';

const JPEGS = ['.jpg', '.jpeg'];

/**
 * Those of the files that a camera writes beside a RAW file of the same name: proxies of RAW clips and, unless they
 * are wanted, JPEGs of RAW stills.
 */
export function sidecarsAmong(filePaths: readonly string[], showJpegs: boolean): string[] {
  const rawClips = new Set<string>();
  const rawStills = new Set<string>();
  for (const filePath of filePaths) {
    const extension = extensionOf(filePath);
    if (RAW_CLIPS.includes(extension)) rawClips.add(shotOf(filePath));
    else if (RAW_STILLS.includes(extension)) rawStills.add(shotOf(filePath));
  }

  return filePaths.filter((filePath) => {
    const extension = extensionOf(filePath);
    if (extension === '.mp4') {
      const shot = shotOf(filePath);
      return rawClips.has(shot) || rawClips.has(shot.replace(/_proxy$/, ''));
    }
    return !showJpegs && JPEGS.includes(extension) && rawStills.has(shotOf(filePath));
  });
}

/** The path without its extension. Cameras and card readers differ in the letter case of names, not of folders. */
function shotOf(filePath: string): string {
  const nameAt = Math.max(filePath.lastIndexOf('/'), filePath.lastIndexOf('\\')) + 1;
  return filePath.slice(0, nameAt) + filePath.slice(nameAt, filePath.lastIndexOf('.')).toLowerCase();
}
