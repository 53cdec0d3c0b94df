/*
 * Works out the folders from which DaVinci Resolve takes LUTs on a platform, and compares the
 * beginning of a path with them. Both functions take the computer as a value, which defaults to
 * the running one.
 */
import { homedir } from 'node:os';
import path from 'node:path';

interface Computer {
  platform: NodeJS.Platform;
  home: string;
  env: NodeJS.ProcessEnv;
}

const thisComputer = (): Computer => ({ platform: process.platform, home: homedir(), env: process.env });

/** Where DaVinci Resolve keeps its LUTs, whether or not it is installed. */
export function getDavinciDefaultPaths({ platform, home, env } = thisComputer()): string[] {
  if (platform === 'darwin') {
    const resolve = 'Library/Application Support/Blackmagic Design/DaVinci Resolve';
    return [`/${resolve}/LUT`, path.posix.join(home, resolve, 'Support/LUT')];
  }
  if (platform !== 'win32') return [];
  return [env.PROGRAMDATA || 'C:\\ProgramData', ...(env.APPDATA ? [env.APPDATA] : [])].map((folder) =>
    path.win32.join(folder, 'Blackmagic Design\\DaVinci Resolve\\Support\\LUT'),
  );
}

/** Whether DaVinci Resolve knows this LUT by itself. */
export function isDavinciLutPath(lutPath: string, computer = thisComputer()): boolean {
  // Normalizing comes before the comparison: `LUT/../a.cube` becomes `a.cube` and leaves the
  // folder, and on Windows `/` turns into the `\` that the folders have.
  const { normalize } = computer.platform === 'win32' ? path.win32 : path.posix;
  return getDavinciDefaultPaths(computer).some((folder) => normalize(lutPath).startsWith(folder));
}
