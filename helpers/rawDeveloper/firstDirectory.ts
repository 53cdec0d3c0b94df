const ENTRY_BYTES = 12;

/**
 * Where the first directory of a little-endian TIFF structure has its entry for a tag: two bytes each of tag and type,
 * four of count, and four that hold the value or its offset.
 */
export function findEntry(bytes: Buffer, tag: number): number | null {
  if (bytes.length < 8 || bytes.toString('latin1', 0, 2) !== 'II') return null;
  const directory = bytes.readUInt32LE(4);
  if (directory + 2 > bytes.length) return null;
  const end = Math.min(bytes.length, directory + 2 + bytes.readUInt16LE(directory) * ENTRY_BYTES);
  for (let entry = directory + 2; entry + ENTRY_BYTES <= end; entry += ENTRY_BYTES)
    if (bytes.readUInt16LE(entry) === tag) return entry;
  return null;
}
