// Lays entries out as the TIFF structure that JPEG and HEIF files carry their Exif data in.
import { maxBy, sumBy } from 'es-toolkit';
import { type ExifEntry, longEntry } from './tiffEntries.ts';

export const EXIF_IDENTIFIER = Buffer.from('Exif\0\0', 'latin1');
/** What a JPEG segment can hold. */
const MAX_APP1_PAYLOAD_BYTES = 65_533;

/** Little-endian, with the first directory right behind it. */
const TIFF_HEADER = Buffer.from('II\x2a\0\x08\0\0\0', 'latin1');
const ENTRY_BYTES = 12;
/** A value up to this length stands in its entry, a longer one behind the directory. */
const INLINE_BYTES = 4;
const EXIF_POINTER = 0x8769;
const GPS_POINTER = 0x8825;

type Entries = readonly ExifEntry[];

/** Begins with the identifier. Leaves the longest values out where they would not fit a JPEG segment. */
export function buildExifPayload(image: Entries, photo: Entries, position: Entries): Buffer {
  const hasPosition = position.length > 0;
  const withPointers = (photoOffset: number, positionOffset: number) => [
    ...image,
    longEntry(EXIF_POINTER, photoOffset),
    ...(hasPosition ? [longEntry(GPS_POINTER, positionOffset)] : []),
  ];
  const photoOffset = TIFF_HEADER.length + serializedIfdSize(withPointers(0, 0));
  const positionOffset = photoOffset + serializedIfdSize(photo);
  const size = EXIF_IDENTIFIER.length + positionOffset + (hasPosition ? serializedIfdSize(position) : 0);

  if (size > MAX_APP1_PAYLOAD_BYTES) {
    const longest = maxBy([...image, ...photo, ...position], ({ data }) => data.length);
    console.warn(`[exif-inject] EXIF APP1 payload is too large (${size} bytes); left out tag`, longest?.tag);
    const without = (entries: Entries) => entries.filter((entry) => entry !== longest);
    return buildExifPayload(without(image), without(photo), without(position));
  }
  return Buffer.concat([
    EXIF_IDENTIFIER,
    TIFF_HEADER,
    serializeIfd(withPointers(photoOffset, positionOffset), TIFF_HEADER.length),
    serializeIfd(photo, photoOffset),
    ...(hasPosition ? [serializeIfd(position, positionOffset)] : []),
  ]);
}

/** The count, the entries, and the offset of a next directory. */
const tableSize = (entries: Entries) => 2 + ENTRY_BYTES * entries.length + 4;
const alignToWord = (length: number) => length + (length % 2);
const sizeBehindTable = ({ data }: ExifEntry) => (data.length > INLINE_BYTES ? alignToWord(data.length) : 0);
const serializedIfdSize = (entries: Entries) => tableSize(entries) + sumBy(entries, sizeBehindTable);

function serializeIfd(entries: Entries, tiffOffset: number): Buffer {
  const directory = Buffer.alloc(serializedIfdSize(entries));
  directory.writeUInt16LE(entries.length);
  let valueAt = tableSize(entries);
  for (const [index, entry] of entries.toSorted((a, b) => a.tag - b.tag).entries()) {
    const at = 2 + ENTRY_BYTES * index;
    directory.writeUInt16LE(entry.tag, at);
    directory.writeUInt16LE(entry.type, at + 2);
    directory.writeUInt32LE(entry.count, at + 4);
    if (entry.data.length <= INLINE_BYTES) {
      directory.set(entry.data, at + 8);
    } else {
      directory.writeUInt32LE(tiffOffset + valueAt, at + 8);
      directory.set(entry.data, valueAt);
      valueAt += sizeBehindTable(entry);
    }
  }
  return directory;
}
