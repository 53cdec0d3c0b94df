import { accessSync, constants, statSync } from 'node:fs';
import path from 'node:path';
import { getSetting } from '../store/index.ts';
import { applicationFolder } from './applicationFolder.ts';

/** Programs that users install themselves; an installation may bring its own. */
const common = ['ffmpeg', 'ffprobe', 'exiftool', 'python'] as const;
/** Programs that come with the application only. Some exist for one system alone. */
const own = [
  'nikon-sdk-helper',
  'Kivoma-RawDev',
  'Kivoma-RawDev-avx2',
  'dng-sdk-decoder',
  'Kivoma-HeifNative',
  'Kivoma-AppleRaw',
  'lensfun-probe',
  'video-player',
  'cloudkit-helper',
  'ai-helper',
] as const;

export type ProgramName = (typeof common)[number] | (typeof own)[number];

/** All that the search asks the system. */
export interface ProgramSystem {
  platform: NodeJS.Platform;
  /** Folders of programs that come with the application. */
  bundledFolders: readonly string[];
  /** The environment variable PATH. */
  searchPath: string;
  getSetting(key: string): string | null;
  isProgram(filePath: string): boolean;
}

const folderOfPlatform: Partial<Record<NodeJS.Platform, string>> = { win32: 'win', darwin: 'mac' };

export const realProgramSystem: ProgramSystem = {
  platform: process.platform,
  bundledFolders: [
    // Known inside Electron only.
    ...(process.resourcesPath ? [path.join(process.resourcesPath, 'bin')] : []),
    path.join(applicationFolder, 'bin', folderOfPlatform[process.platform] ?? 'linux'),
  ],
  searchPath: process.env.PATH ?? '',
  getSetting,
  isProgram(filePath) {
    try {
      accessSync(filePath, constants.X_OK);
      return statSync(filePath).isFile();
    } catch {
      return false;
    }
  },
};

/** The real system, in which the programs of this folder count as the application's own. */
export function withProgramsOf(folder: string): ProgramSystem {
  return {
    ...realProgramSystem,
    bundledFolders: [path.resolve(folder), ...realProgramSystem.bundledFolders],
  };
}

let system = realProgramSystem;
const found = new Map<ProgramName, string | null>();

/** The absolute path of a program, or null when it is not there. The answer is remembered. */
export function programPath(name: ProgramName): string | null {
  const known = found.get(name);
  if (known !== undefined) return known;
  const filePath = findProgram(name, system);
  found.set(name, filePath);
  return filePath;
}

export const getFFmpegPath = () => programPath('ffmpeg');
export const getFFprobePath = () => programPath('ffprobe');

/** To be called when the user has installed a program or changed a setting. */
export function forgetProgramPaths(): void {
  found.clear();
}

export function setProgramSystem(replacement: ProgramSystem): void {
  system = replacement;
  forgetProgramPaths();
}

/**
 * Looks at the setting (such as "ffmpegPath"), then among the programs that came with the application, then on the
 * search path. Relative folders do not count: a program that lies in the current folder is never run.
 */
export function findProgram(name: ProgramName, system: ProgramSystem): string | null {
  const isWindows = system.platform === 'win32';
  const { join, isAbsolute, delimiter } = isWindows ? path.win32 : path.posix;
  const fileName = (program: string) => (isWindows ? `${program}.exe` : program);

  const candidates = system.bundledFolders.map((folder) => join(folder, bundledFile(name, isWindows)));
  if (isCommon(name)) {
    const command = name === 'python' && !isWindows ? 'python3' : name;
    const folders = [...system.searchPath.split(delimiter), ...(usualFolders[system.platform] ?? [])];
    candidates.unshift(system.getSetting(`${name}Path`) ?? '');
    candidates.push(...folders.map((folder) => join(folder, fileName(command))));
  }
  return candidates.find((candidate) => isAbsolute(candidate) && system.isProgram(candidate)) ?? null;
}

const isCommon = (name: ProgramName) => common.some((program) => program === name);

/** An application that is started from the desktop often gets a search path without these. */
const usualFolders: Partial<Record<NodeJS.Platform, readonly string[]>> = {
  darwin: ['/opt/homebrew/bin', '/usr/local/bin', '/opt/local/bin'],
  win32: ['C:\\Program Files\\ExifTool'],
};

function bundledFile(name: ProgramName, isWindows: boolean): string {
  switch (name) {
    case 'python':
      return isWindows ? 'python/python.exe' : 'python/bin/python3';
    case 'cloudkit-helper':
      return 'CloudKitHelper.app/Contents/MacOS/cloudkit-helper';
    case 'ai-helper':
      return 'AIHelper.app/Contents/MacOS/ai-helper';
    default:
      return isWindows ? `${name}.exe` : name;
  }
}
