import { foldName } from '../base/paths.ts';
import { extensionOf, RAW_EXTENSIONS, STILL_RAW_EXTENSIONS } from './mediaKinds.ts';

const STILL_JPEG_EXTENSIONS = ['.jpg', '.jpeg'];

/**
 * The given files that a camera has written beside a RAW file of the same name: proxies of RAW clips and, unless they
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

/**
 * Finds the files that are hidden beside a RAW file in `leaving`, and would show up once that has left their folder.
 * Each is given with this RAW file.
 */
export function sidecarsOf(
  leaving: readonly string[],
  filePaths: readonly string[],
  showJpegs: boolean,
): Map<string, string> {
  const gone = new Set(leaving);
  const staying = filePaths.filter((filePath) => !gone.has(filePath));
  const stillHidden = new Set(findSidecars(staying, showJpegs));
  const owners = new Map(leaving.filter(isRaw).map((filePath) => [shotInFolder(filePath), filePath]));
  const hidden = findSidecars([...staying, ...leaving], showJpegs).filter(
    (filePath) => !gone.has(filePath) && !stillHidden.has(filePath),
  );
  return new Map(
    hidden.flatMap((filePath) => {
      const shot = shotInFolder(filePath);
      const owner = owners.get(shot) ?? owners.get(shot.replace(/_proxy$/, ''));
      return owner ? [[filePath, owner]] : [];
    }),
  );
}

const isRaw = (filePath: string) =>
  [...RAW_EXTENSIONS, ...STILL_RAW_EXTENSIONS].includes(extensionOf(filePath));

/** What all files of a shot have in common: their folder and the name without its extension. */
export const shotInFolder = (filePath: string) => filePath.slice(0, nameStart(filePath)) + shotOf(filePath);

const nameStart = (filePath: string) => Math.max(filePath.lastIndexOf('/'), filePath.lastIndexOf('\\')) + 1;

/**
 * The name without its extension. Cameras and card readers differ in the letter case of names, not of folders, and old Macs
 * and archives in how they write accents.
 */
export const shotOf = (filePath: string) =>
  foldName(filePath.slice(nameStart(filePath), filePath.lastIndexOf('.')));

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
