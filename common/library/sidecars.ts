import { extensionOf, RAW_EXTENSIONS, STILL_RAW_EXTENSIONS } from './mediaKinds.ts';

const STILL_JPEG_EXTENSIONS = ['.jpg', '.jpeg'];

/**
 * Those of the files that a camera writes beside a RAW file of the same name: proxies of RAW clips and, unless they
 * are wanted, JPEGs of RAW stills.
 */
export function findSidecars(filePaths: readonly string[], showJpegs: boolean): string[] {
  const rawClipsBeside = shotsByFolder();
  const rawStillsBeside = shotsByFolder();
  for (const filePath of filePaths) {
    const extension = extensionOf(filePath);
    if (RAW_EXTENSIONS.includes(extension)) rawClipsBeside(filePath).add(shotOf(filePath));
    else if (STILL_RAW_EXTENSIONS.includes(extension)) rawStillsBeside(filePath).add(shotOf(filePath));
  }

  return filePaths.filter((filePath) => {
    const extension = extensionOf(filePath);
    if (extension === '.mp4') {
      const shot = shotOf(filePath);
      const rawClips = rawClipsBeside(filePath);
      return rawClips.has(shot) || rawClips.has(shot.replace(/_proxy$/, ''));
    }
    return (
      !showJpegs &&
      STILL_JPEG_EXTENSIONS.includes(extension) &&
      rawStillsBeside(filePath).has(shotOf(filePath))
    );
  });
}

const nameStart = (filePath: string) => Math.max(filePath.lastIndexOf('/'), filePath.lastIndexOf('\\')) + 1;

/** The name without its extension. Cameras and card readers differ in the letter case of names, not of folders. */
const shotOf = (filePath: string) =>
  filePath.slice(nameStart(filePath), filePath.lastIndexOf('.')).toLowerCase();

/** Finds the shots in a file's folder. Most files lie in the same one as the file before. */
function shotsByFolder(): (filePath: string) => Set<string> {
  const folders = new Map<string, Set<string>>();
  let folder: string | undefined;
  let shots = new Set<string>();
  return (filePath) => {
    const next = filePath.slice(0, nameStart(filePath));
    if (next === folder) return shots;
    folder = next;
    shots = folders.get(next) ?? new Set();
    folders.set(next, shots);
    return shots;
  };
}
