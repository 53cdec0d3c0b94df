import { programPath } from '../../programs/index.ts';
import { askExiftool } from './processes.ts';

const LIMITS = { timeoutMs: 10_000, maxOutputBytes: 2 * 2 ** 20 };

/** Windows has exiftool take file names in the system's code page, which lacks most of the world's letters. */
export const FILE_NAMES = process.platform === 'win32' ? ['-charset', 'filename=UTF8'] : [];

/** By group and name, such as "ExifIFD:LensModel". */
export type Tags = Record<string, unknown>;

/** Where the user has installed exiftool; null when it isn't. */
export const getExiftoolPath = () => programPath('exiftool');

/** The wanted tags that a file has. Rejects when exiftool is missing or can't read the file. */
export async function readTags(filePath: string, wanted: readonly string[]): Promise<Tags> {
  const program = getExiftoolPath();
  if (!program) throw new Error('exiftool is not installed');
  const names = wanted.map((name) => `-${name}`);
  const args = ['-j', '-G1', '-a', '-s', ...FILE_NAMES, ...names, filePath];
  const [tags]: Tags[] = JSON.parse((await askExiftool(program, args, LIMITS)) || '[]');
  if (!tags) throw new Error('exiftool could not read the file');
  return tags;
}
