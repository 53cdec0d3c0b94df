import type { ByteRange, Bytes } from './bytes.ts';

/** A box of an ISO base media file; the part is its content, without the header. */
export interface Box extends ByteRange {
  type: string;
}

/** More than any camera writes side by side. */
const MAX_BOXES = 1024;

/** The boxes that lie side by side in a part of the file. Only their headers are read. */
export function* boxesIn(bytes: Bytes, { offset, length }: ByteRange): Generator<Box> {
  const end = Math.min(offset + length, bytes.size);
  let start = offset;
  for (let count = 0; count < MAX_BOXES && start + 8 <= end; count++) {
    const header = bytes.at(start, 8);
    if (!header) return;
    let size = header.readUInt32BE(0);
    let headerLength = 8;
    if (size === 1) {
      const longSize = bytes.at(start + 8, 8);
      if (!longSize) return;
      size = Number(longSize.readBigUInt64BE());
      headerLength = 16;
    }
    // 0 means: up to the end.
    const next = size === 0 ? end : Math.min(start + size, end);
    const content = start + headerLength;
    if (next < content) return;
    yield { type: header.toString('latin1', 4), offset: content, length: next - content };
    start = next;
  }
}

/** The first box down a path of types, such as "moov", "udta". */
export function boxAt(bytes: Bytes, within: ByteRange, ...path: string[]): ByteRange | null {
  let part: ByteRange | null = within;
  for (const type of path) {
    if (!part) return null;
    part = firstOf(boxesIn(bytes, part), type);
  }
  return part;
}

function firstOf(boxes: Iterable<Box>, type: string): Box | null {
  for (const box of boxes) if (box.type === type) return box;
  return null;
}

/** What a maker's own box holds, behind the 16 bytes that name it. */
export function ownBoxAt(bytes: Bytes, within: ByteRange, name: string): ByteRange | null {
  for (const { type, offset, length } of boxesIn(bytes, within)) {
    if (type !== 'uuid' || length < 16 || bytes.at(offset, 16)?.toString('hex') !== name) continue;
    return { offset: offset + 16, length: length - 16 };
  }
  return null;
}

/** The content of a box that is small by nature, such as a header. */
export function contentOf(bytes: Bytes, part: ByteRange | null): Buffer | null {
  return part && bytes.at(part.offset, part.length);
}
