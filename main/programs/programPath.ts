import { accessSync, constants, readdirSync, statSync } from 'node:fs';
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
  env: NodeJS.ProcessEnv;
  getSetting(key: string): string | null;
  isProgram(filePath: string): boolean;
  /** What is in a folder; nothing when it can't be read. */
  namesIn(folder: string): string[];
}

const folderOfPlatform: Partial<Record<NodeJS.Platform, string>> = { win32: 'win', darwin: 'mac' };

export const realProgramSystem: ProgramSystem = {
  platform: process.platform,
  bundledFolders: [
    // Known inside Electron only.
    ...(process.resourcesPath ? [path.join(process.resourcesPath, 'bin')] : []),
    path.join(applicationFolder, 'bin', folderOfPlatform[process.platform] ?? 'linux'),
  ],
  env: process.env,
  getSetting,
  isProgram(filePath) {
    try {
      accessSync(filePath, constants.X_OK);
      return statSync(filePath).isFile();
    } catch {
      return false;
    }
  },
  namesIn(folder) {
    try {
      return readdirSync(folder);
    } catch {
      return [];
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

/** The user may install a program at any time, and a library full of clips asks for it thousands of times. */
const LOOK_AGAIN_MS = 5000;

let system = realProgramSystem;
const found = new Map<ProgramName, string>();
/** By program, when it was last looked for in vain. */
const missed = new Map<ProgramName, number>();

/** The absolute path of a program, or null when it is not there. */
export function programPath(name: ProgramName): string | null {
  const known = found.get(name);
  if (known || performance.now() - (missed.get(name) ?? -Infinity) < LOOK_AGAIN_MS) return known ?? null;
  const filePath = findProgram(name, system);
  if (filePath) found.set(name, filePath);
  else missed.set(name, performance.now());
  return filePath;
}

export const getFFmpegPath = () => programPath('ffmpeg');
export const getFFprobePath = () => programPath('ffprobe');

/** To be called when a program must be found at once, or a setting has changed. */
export function forgetProgramPaths(): void {
  found.clear();
  missed.clear();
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
    const folders = [...(system.env.PATH ?? '').split(delimiter), ...usualFolders(system)];
    const found = folders.map((folder) => join(folder, fileName(command)));
    candidates.unshift(system.getSetting(`${name}Path`) ?? '');
    candidates.push(...found.filter((candidate) => !isPlaceholder(candidate, system)));
  }
  return candidates.find((candidate) => isAbsolute(candidate) && system.isProgram(candidate)) ?? null;
}

const isCommon = (name: ProgramName) => common.some((program) => program === name);

/** An application that is started from the desktop often gets a search path without these. */
function usualFolders({ platform, env, namesIn }: ProgramSystem): string[] {
  if (platform === 'darwin') {
    const developerTools = [
      '/Library/Developer/CommandLineTools',
      '/Applications/Xcode.app/Contents/Developer',
    ];
    const packageManagers = ['/opt/homebrew', '/usr/local', '/opt/local'];
    return [
      ...packageManagers.map((home) => `${home}/bin`),
      ...developerTools.map((home) => `${home}/usr/bin`),
    ];
  }
  if (platform !== 'win32') return [];

  const { join } = path.win32;
  const { LOCALAPPDATA: ofUser = '', ProgramFiles: ofAll = 'C:\\Program Files' } = env;
  // Programs whose folders are named for their version, such as Python313. The newest comes first.
  const versionsIn = (home: string, program: string) =>
    namesIn(home)
      .filter((name) => name.startsWith(program))
      .sort((one, other) => other.localeCompare(one, 'en', { numeric: true }))
      .map((name) => join(home, name));
  const pythons = [join(ofUser, 'Programs', 'Python'), ofAll].flatMap((home) => versionsIn(home, 'Python3'));
  // Most users may not make links. winget then adds this folder to the search path, which we get only at our next start.
  const ffmpegs = versionsIn(join(ofUser, 'Microsoft', 'WinGet', 'Packages'), 'Gyan.FFmpeg')
    .flatMap((home) => versionsIn(home, 'ffmpeg'))
    .map((home) => join(home, 'bin'));
  return [
    join(ofAll, 'ExifTool'),
    join(ofUser, 'Programs', 'ExifTool'),
    join(ofUser, 'Microsoft', 'WinGet', 'Links'),
    ...ffmpegs,
    join(ofUser, 'Python', 'bin'),
    ...pythons,
  ];
}

/** Both systems have a "python" that only offers to install one. Where there is a real one, it is in the usual folders. */
function isPlaceholder(program: string, { platform, env }: ProgramSystem): boolean {
  if (platform === 'darwin') return program === '/usr/bin/python3';
  return program === path.win32.join(env.LOCALAPPDATA ?? '', 'Microsoft', 'WindowsApps', 'python.exe');
}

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
