/*
 * Runs the program search against made-up systems, in which a list of paths stands for the disk.
 * The other systems are built by spreading the Unix one and replacing parts of it, so what a
 * builder doesn't name is inherited. The table gives each system straight to the search, which
 * remembers nothing. The last test goes through the remembered results instead, and therefore
 * installs its system first, which also clears them.
 */
import { expect, it, vi } from 'vitest';
import {
  findProgram,
  getFFmpegPath,
  type ProgramName,
  type ProgramSystem,
  setProgramSystem,
} from './programPath.ts';

const ofUser = 'C:\\Users\\ann\\AppData\\Local';
/**
 * The search path starts with an empty entry, "." and "tools", all relative, so that a program
 * found through them would show up as a wrong result.
 */
const unix = (...programs: string[]): ProgramSystem => ({
  platform: 'linux',
  bundledFolders: ['/app/bin', '/source/bin/linux'],
  env: { PATH: ':.:tools:/usr/bin:/bin' },
  getSetting: () => null,
  isProgram: (filePath) => programs.includes(filePath),
  // Derives a folder's content from the program paths: for C:\Program Files, the path C:\Program
  // Files\Python312\python.exe yields Python312. Paths outside the folder yield nothing.
  namesIn: (folder) => programs.flatMap((program) => program.split(`${folder}\\`)[1]?.split('\\', 1) ?? []),
});
const mac = (...programs: string[]): ProgramSystem => ({ ...unix(...programs), platform: 'darwin' });
const windows = (...programs: string[]): ProgramSystem => ({
  ...unix(...programs),
  platform: 'win32',
  bundledFolders: ['C:\\app\\bin'],
  env: { PATH: `.;;D:\\tools;${ofUser}\\Microsoft\\WindowsApps`, LOCALAPPDATA: ofUser },
});
const chosen = (filePath: string, system: ProgramSystem): ProgramSystem => ({
  ...system,
  getSetting: (key) => (key === 'ffmpegPath' ? filePath : null),
});
/**
 * The versions 7.1 and 10.0 need a numeric comparison; as plain text, 7.1 would count as newer.
 */
const wingetFFmpeg = (version: string) =>
  `${ofUser}\\Microsoft\\WinGet\\Packages\\Gyan.FFmpeg_Microsoft.Winget.Source\\ffmpeg-${version}-full_build\\bin\\ffmpeg.exe`;
const everywhere = ['/mine/ffmpeg', '/app/bin/ffmpeg', '/source/bin/linux/ffmpeg', '/usr/bin/ffmpeg'];

// The Python rows made by map list the places from worst to best. Each row installs its own place
// and all before it, so its result must win over those: the third has Python312 for all users, and
// Python39 and Python313 for one, and expects Python313.
it.each<[string, ProgramName, ProgramSystem, string | null]>([
  ['the chosen one first', 'ffmpeg', chosen('/mine/ffmpeg', unix(...everywhere)), '/mine/ffmpeg'],
  ['another when the chosen one is gone', 'ffmpeg', chosen('/gone', unix(...everywhere)), '/app/bin/ffmpeg'],
  ['the one that came with the application', 'ffmpeg', unix(...everywhere), '/app/bin/ffmpeg'],
  ['the one of the source tree', 'ffmpeg', unix(...everywhere.slice(2)), '/source/bin/linux/ffmpeg'],
  ['one on the search path', 'exiftool', unix('/bin/exiftool'), '/bin/exiftool'],
  ['nothing', 'ffprobe', unix(), null],
  ['nothing in the current folder', 'ffmpeg', chosen('ffmpeg', unix('ffmpeg', 'tools/ffmpeg')), null],
  ['nothing in the current folder of Windows', 'exiftool', windows('exiftool.exe', '.\\exiftool.exe'), null],
  ['a program of Windows', 'ffprobe', windows('D:\\tools\\ffprobe.exe'), 'D:\\tools\\ffprobe.exe'],
  ['what Homebrew installed', 'exiftool', mac('/opt/homebrew/bin/exiftool'), '/opt/homebrew/bin/exiftool'],
  ['Python 3', 'python', unix('/usr/bin/python', '/usr/bin/python3'), '/usr/bin/python3'],
  [
    'the newest ffmpeg that winget has unpacked without making a link',
    'ffmpeg',
    windows(wingetFFmpeg('7.1'), wingetFFmpeg('10.0')),
    wingetFFmpeg('10.0'),
  ],
  [
    'Python on Windows',
    'python',
    windows('C:\\app\\bin\\python\\python.exe'),
    'C:\\app\\bin\\python\\python.exe',
  ],
  ...[
    'C:\\Program Files\\Python312\\python.exe',
    `${ofUser}\\Programs\\Python\\Python39\\python.exe`,
    `${ofUser}\\Programs\\Python\\Python313\\python.exe`,
    `${ofUser}\\Python\\bin\\python.exe`,
    'D:\\tools\\python.exe',
  ].map((python, index, all): [string, ProgramName, ProgramSystem, string] => [
    'the best Python of Windows, which may be off the search path',
    'python',
    windows(`${ofUser}\\Microsoft\\WindowsApps\\python.exe`, ...all.slice(0, index + 1)),
    python,
  ]),
  [
    'no Python where Windows only offers one',
    'python',
    windows(`${ofUser}\\Microsoft\\WindowsApps\\python.exe`),
    null,
  ],
  ['no Python where a Mac only offers one', 'python', mac('/usr/bin/python3'), null],
  [
    'the Python of a Mac’s developer tools',
    'python',
    mac('/usr/bin/python3', '/Library/Developer/CommandLineTools/usr/bin/python3'),
    '/Library/Developer/CommandLineTools/usr/bin/python3',
  ],
  ['no helper of ours on the search path', 'lensfun-probe', unix('/usr/bin/lensfun-probe'), null],
  [
    'a helper in its bundle',
    'ai-helper',
    mac('/app/bin/AIHelper.app/Contents/MacOS/ai-helper'),
    '/app/bin/AIHelper.app/Contents/MacOS/ai-helper',
  ],
])('finds %s', (_what, name, system, expected) => {
  expect(findProgram(name, system)).toBe(expected);
});

it('finds a program that is installed while it is missed, without looking for it each time', () => {
  // Only this clock is faked, as it is the one that the wait between two searches is measured
  // with.
  vi.useFakeTimers({ toFake: ['performance'] });
  const installed = new Set<string>();
  const isProgram = vi.fn((filePath: string) => installed.has(filePath));
  setProgramSystem({ ...unix(), isProgram });
  expect([getFFmpegPath(), getFFmpegPath()]).toEqual([null, null]);
  // The second call came within the 5000 ms and did not look again.
  expect(isProgram.mock.calls.filter(([filePath]) => filePath === '/usr/bin/ffmpeg')).toHaveLength(1);
  installed.add('/usr/bin/ffmpeg');
  // Exactly 5000 ms is enough, since a miss holds only while less time has passed.
  vi.advanceTimersByTime(5000);
  expect(getFFmpegPath()).toBe('/usr/bin/ffmpeg');
  vi.useRealTimers();
});
