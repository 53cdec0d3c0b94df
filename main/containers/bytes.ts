/** A range of bytes in a file. */
export interface ByteRange {
  offset: number;
  length: number;
}

/**
 * The bytes of a file, for readers that look at its structure. What isn't there is null, and a reader
 * goes on without it: it neither throws nor waits.
 */
export interface Bytes {
  readonly size: number;
  at(offset: number, length: number): Buffer | null;
}

export function bytesOf(buffer: Buffer): Bytes {
  return {
    size: buffer.length,
    at: (offset, length) =>
      isInside({ offset, length }, buffer.length) ? buffer.subarray(offset, offset + length) : null,
  };
}

export function isInside({ offset, length }: ByteRange, size: number): boolean {
  return offset >= 0 && length >= 0 && offset + length <= size;
}

/** A file within a file; offsets count from its start. */
export function partOf(bytes: Bytes, { offset, length }: ByteRange): Bytes {
  return {
    size: length,
    at: (start, count) =>
      isInside({ offset: start, length: count }, length) ? bytes.at(offset + start, count) : null,
  };
}

export const wholeOf = (bytes: Bytes): ByteRange => ({ offset: 0, length: bytes.size });
