import { askExiftool } from './processes.ts';
import { FILE_NAMES, getExiftoolPath } from './readTags.ts';

const LIMITS = { timeoutMs: 12_000, maxOutputBytes: 2 * 2 ** 20 };

/** Has exiftool change the one file that the arguments end with. Rejects when it is missing or has not done so. */
export async function rewriteWithExiftool(args: readonly string[]): Promise<void> {
  const program = getExiftoolPath();
  if (!program) throw new Error('exiftool is not installed');
  const answer = await askExiftool(program, [...FILE_NAMES, ...args], LIMITS);
  if (!/\b1 image files updated/.test(answer)) throw new Error(answer.trim() || 'exiftool wrote nothing');
}
