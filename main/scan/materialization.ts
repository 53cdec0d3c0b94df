import { createReadStream, type Stats } from 'node:fs';
import { stat } from 'node:fs/promises';
import { type SeenVersion, sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { volumeSystem } from '../volumes/index.ts';

// A cloud service can list files whose content is still to be fetched. Reading one has it fetched.

const MAX_CONCURRENT_READS = 2;
const REMEMBERED_BESIDES = 10_000;
let maxRemembered = REMEMBERED_BESIDES;

/** Versions of files that were read from beginning to end, the latest last. */
const readWhole = new Map<string, SeenVersion>();
const waiting = new Set<string>();
const beingRead = new Set<string>();

/** On macOS, a file whose content is elsewhere has a size but takes no room. */
export function isPlaceholder({ size, blocks }: Pick<Stats, 'size' | 'blocks'>): boolean {
  return volumeSystem().platform === 'darwin' && size > 0 && blocks === 0;
}

/** Whether a file's content is on this machine. Windows doesn't report it, so there a file must have been read once. */
export function isTransferSourceMaterialized(
  filePath: string,
  status: Pick<Stats, 'size' | 'mtimeMs' | 'blocks'>,
): boolean {
  if (volumeSystem().platform !== 'win32') return !isPlaceholder(status);
  const read = readWhole.get(filePath);
  return read !== undefined && read.size === status.size && read.mtimeMs === status.mtimeMs;
}

/** Has a file's content fetched in the background. Whether that worked shows when the file is asked about again. */
export function requestCloudFileMaterialization(filePath: string): void {
  if (!beingRead.has(filePath)) waiting.add(filePath);
  readNext();
}

/** Makes room to remember so many files at once. A large card would otherwise never count as read. */
export function expectMaterializations(count: number): void {
  maxRemembered = Math.max(maxRemembered, count + REMEMBERED_BESIDES);
}

function readNext(): void {
  const [next] = waiting;
  if (next === undefined || beingRead.size >= MAX_CONCURRENT_READS) return;
  waiting.delete(next);
  beingRead.add(next);
  void readToEnd(next)
    .catch(() => {})
    .finally(() => {
      beingRead.delete(next);
      readNext();
    });
}

async function readToEnd(filePath: string): Promise<void> {
  const before = await stat(filePath);
  if (!before.isFile() || before.size === 0) return;
  let length = 0;
  for await (const piece of createReadStream(filePath, { highWaterMark: 2 ** 20 })) length += piece.length;
  const after = await stat(filePath);
  const isWhole = length === after.size && sameSourceVersion(after, before.size, before.mtimeMs);
  if (isWhole && !isPlaceholder(after)) remember(filePath, after);
}

function remember(filePath: string, { size, mtimeMs }: SeenVersion): void {
  readWhole.delete(filePath);
  readWhole.set(filePath, { size, mtimeMs });
  const [oldest] = readWhole.keys();
  if (readWhole.size > maxRemembered && oldest !== undefined) readWhole.delete(oldest);
}
