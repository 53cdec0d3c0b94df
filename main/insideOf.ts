import path from 'node:path';

/** What the paths of all that lies in a folder begin with. The root of a drive has its separator already. */
export function insideOf(folder: string): string {
  return folder.endsWith(path.sep) ? folder : folder + path.sep;
}
