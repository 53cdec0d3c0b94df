import { createReadStream, type Stats } from 'node:fs';
import { stat } from 'node:fs/promises';
import { type SeenVersion, sameSourceVersion } from '../../common/library/sameSourceVersion.ts';
import { volumeSystem } from '../volumes/index.ts';

// A cloud service can list files whose content is still to be fetched. Reading one has it fetched.

const MAX_CONCURRENT_READS = 2;
const BLOCK_BYTES = 512;

/** Versions of files that were read from beginning to end. */
const readWhole = new Map<string, SeenVersion>();
/** Files that wait to be read, with the signals that cancel the reading. */
const waiting = new Map<string, AbortSignal | undefined>();
const beingRead = new Set<string>();
/** Disks that never tell how much room a file takes, such as some network shares and disks of other systems. */
const devicesWithoutBlocks = new Set<number>();

type Status = Pick<Stats, 'size' | 'mtimeMs' | 'blocks' | 'dev'>;

/** On macOS, a file whose content is elsewhere has a size but takes no room. */
export function isPlaceholder({ size, blocks, dev }: Omit<Status, 'mtimeMs'>): boolean {
  const takesNoRoom = size > 0 && blocks === 0 && !devicesWithoutBlocks.has(dev);
  return volumeSystem().platform === 'darwin' && takesNoRoom;
}

/**
 * Whether a file's content is on this machine. On Windows, a placeholder takes less room than its size, also when a part of
 * it was fetched. So does a compressed file, which is known to be here once it was read.
 */
export function isTransferSourceMaterialized(filePath: string, status: Status): boolean {
  if (volumeSystem().platform !== 'win32') return !isPlaceholder(status);
  if (status.blocks * BLOCK_BYTES >= status.size) return true;
  const read = readWhole.get(filePath);
  return read !== undefined && read.size === status.size && read.mtimeMs === status.mtimeMs;
}

/**
 * Has a file's content fetched in the background, unless the signal comes before its turn. Whether that worked shows when
 * the file is asked about again.
 */
export function requestCloudFileMaterialization(filePath: string, signal?: AbortSignal): void {
  if (!beingRead.has(filePath)) waiting.set(filePath, signal);
  readNext();
}

function readNext(): void {
  for (const [filePath, signal] of waiting) {
    if (beingRead.size >= MAX_CONCURRENT_READS) return;
    waiting.delete(filePath);
    if (signal?.aborted) continue;
    beingRead.add(filePath);
    void readToEnd(filePath)
      .catch(() => {})
      .finally(() => {
        beingRead.delete(filePath);
        readNext();
      });
  }
}

async function readToEnd(filePath: string): Promise<void> {
  const before = await stat(filePath);
  if (!before.isFile() || before.size === 0 || isTransferSourceMaterialized(filePath, before)) return;
  let length = 0;
  for await (const piece of createReadStream(filePath, { highWaterMark: 2 ** 20 })) length += piece.length;
  const after = await stat(filePath);
  const isWhole = length === after.size && sameSourceVersion(after, before.size, before.mtimeMs);
  if (!isWhole) return;
  // The file was read whole, so it is no placeholder: its disk just doesn't tell how much room a file takes.
  if (isPlaceholder(after)) devicesWithoutBlocks.add(after.dev);
  readWhole.set(filePath, { size: after.size, mtimeMs: after.mtimeMs });
}
