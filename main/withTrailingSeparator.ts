import path from 'node:path';

/** The prefix of every path inside a folder. The root of a drive has its separator already. */
export function withTrailingSeparator(folder: string): string {
  return folder.endsWith(path.sep) ? folder : folder + path.sep;
}
