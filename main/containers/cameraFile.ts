import { close, fstat, open, read } from 'node:fs';
import { promisify } from 'node:util';
import { askDisk, SilentDisk } from '../volumes/index.ts';
import { type ByteRange, type Bytes, isInside } from './bytes.ts';

const openFile = promisify(open);
const closeFile = promisify(close);
const statusOf = promisify(fstat);
const readFile = promisify(read);

/** Holds the whole structure of most files, maker notes included, so that one read is enough. */
const HEAD = 128 * 1024;
/** On a card or a share a small read takes as long as this one. */
const MIN_READ_BYTES = 16 * 1024;
/** What lies this close together is read in one go. */
const SMALL_GAP = 64 * 1024;
/** All that the structure of one file may cost. */
const MAX_READ_BYTES = 4 * 1024 * 1024;

interface CameraFile {
  readonly size: number;
  /**
   * Runs a reader over the file's bytes. Where it asks for bytes that are still on the disk, they are
   * fetched together and it runs again from the start, so it must have no side effects.
   */
  inspect<Result>(reader: (bytes: Bytes) => Result): Promise<Result>;
  /** A payload, such as a preview. Null when it isn't wholly inside the file. */
  read(part: ByteRange): Promise<Buffer | null>;
}

/**
 * Null when the file can't be opened or read, also because its disk is silent. `headBytes` are read at once; fewer will do
 * for a single fact.
 */
export async function withCameraFile<Result>(
  path: string,
  use: (file: CameraFile) => Promise<Result>,
  headBytes = HEAD,
): Promise<Result | null> {
  return askDisk(path, () => openCameraFile(path, use, headBytes), 'content').catch((error) => {
    if (error instanceof SilentDisk) return null;
    throw error;
  });
}

async function openCameraFile<Result>(
  path: string,
  use: (file: CameraFile) => Promise<Result>,
  headBytes: number,
): Promise<Result | null> {
  const descriptor = await openFile(path, 'r').catch(() => null);
  if (descriptor === null) return null;
  try {
    return await use(await readHead(descriptor, headBytes));
  } catch (error) {
    if (error instanceof UnreadableFile) return null;
    throw error;
  } finally {
    await closeFile(descriptor);
  }
}

/** Thrown when the disk fails, which is no error of the code that uses the file. */
class UnreadableFile extends Error {}

function throwUnreadable(cause: unknown): never {
  throw new UnreadableFile('The file cannot be read', { cause });
}

/** What a reader finds in a file; null when the file can't be opened or read. */
export function inspectFile<Result>(
  path: string,
  reader: (bytes: Bytes) => Result,
  headBytes?: number,
): Promise<Result | null> {
  return withCameraFile(path, (file) => file.inspect(reader), headBytes);
}

async function readHead(descriptor: number, headBytes: number): Promise<CameraFile> {
  const [status, head] = await Promise.all([
    statusOf(descriptor).catch(throwUnreadable),
    readPart(descriptor, 0, headBytes),
  ]);
  const bytes = new FetchedBytes(descriptor, status.size, head);
  return {
    size: status.size,
    async inspect(reader) {
      for (;;) {
        const result = reader(bytes);
        if (!(await bytes.fetchMissing())) return result;
      }
    },
    async read({ offset, length }) {
      if (!isInside({ offset, length }, status.size)) return null;
      const payload = await readPart(descriptor, offset, length);
      return payload.length === length ? payload : null;
    },
  };
}

class FetchedBytes implements Bytes {
  size: number;
  private readonly descriptor: number;
  private readonly parts: { offset: number; buffer: Buffer }[];
  private missing: ByteRange[] = [];
  private allowance = MAX_READ_BYTES;

  constructor(descriptor: number, size: number, head: Buffer) {
    this.descriptor = descriptor;
    this.size = size;
    this.parts = [{ offset: 0, buffer: head }];
  }

  at(offset: number, length: number): Buffer | null {
    if (!isInside({ offset, length }, this.size)) return null;
    for (const { offset: from, buffer } of this.parts) {
      const start = offset - from;
      if (start >= 0 && start + length <= buffer.length) return buffer.subarray(start, start + length);
    }
    if (length <= this.allowance) this.missing.push({ offset, length });
    return null;
  }

  /** Reads the bytes that a reader has asked for in vain. Answers whether there were any. */
  async fetchMissing(): Promise<boolean> {
    const wanted = joinNeighbours(this.missing, this.size).filter(({ length }) => {
      this.allowance -= Math.max(length, MIN_READ_BYTES);
      return this.allowance >= 0;
    });
    this.missing = [];
    await Promise.all(wanted.map((part) => this.fetch(part)));
    return wanted.length > 0;
  }

  private async fetch({ offset, length }: ByteRange) {
    const buffer = await readPart(this.descriptor, offset, length);
    this.parts.push({ offset, buffer });
    // The file has become shorter since it was opened.
    if (buffer.length < length) this.size = Math.min(this.size, offset + buffer.length);
  }
}

function joinNeighbours(parts: ByteRange[], size: number): ByteRange[] {
  const joined: ByteRange[] = [];
  for (const { offset, length } of parts.toSorted((a, b) => a.offset - b.offset)) {
    // Each read begins somewhat early: programs that edit a file put new directories at its end, each before the last
    // one.
    const start = offset - (offset % MIN_READ_BYTES);
    const end = Math.min(offset + Math.max(length, MIN_READ_BYTES), size);
    const last = joined.at(-1);
    if (last && start <= last.offset + last.length + SMALL_GAP) {
      last.length = Math.max(last.length, end - last.offset);
    } else {
      joined.push({ offset: start, length: end - start });
    }
  }
  return joined;
}

/** Shorter than asked for only at the end of the file. */
async function readPart(descriptor: number, offset: number, length: number): Promise<Buffer> {
  const buffer = Buffer.allocUnsafeSlow(length);
  let filled = 0;
  while (filled < length) {
    const reading = readFile(descriptor, buffer, filled, length - filled, offset + filled);
    const { bytesRead } = await reading.catch(throwUnreadable);
    if (bytesRead === 0) break;
    filled += bytesRead;
  }
  return buffer.subarray(0, filled);
}
