// The boxes of a HEIF file (ISO/IEC 23008-12) around one coded frame.
import { compact, sumBy } from 'es-toolkit';
import type { HevcFrame } from './hevcFrame.ts';

export interface HeifContent {
  frame: HevcFrame;
  /** The part of the frame that is the picture, from its top left corner. */
  width: number;
  height: number;
  colour: { primaries: number; transfer: number; matrix: number };
  colorProfile?: Uint8Array;
  /** Begins with the Exif identifier. */
  exif?: Buffer;
  xmp?: string;
}

interface Item {
  type: string;
  mediaType?: string;
  data: Buffer;
}

/** Items are numbered from 1, and the picture comes first. */
const PICTURE_ID = 1;
const BITS = 10;
const FULL_RANGE = 0x80;
/** Marks a property without which a reader must not show the picture. */
const ESSENTIAL = 0x80;
const EXIF_IDENTIFIER_BYTES = 6;
const BOX_HEADER_BYTES = 8;

export function buildHeifFile(content: HeifContent): Buffer {
  const items = itemsOf(content);
  // "heix" is the brand of pictures with more than 8 bits.
  const kind = box('ftyp', text('heix'), int32(0), text('mif1'), text('heix'));
  const metaWith = (dataOffset: number) =>
    fullBox(
      'meta',
      0,
      fullBox('hdlr', 0, int32(0), text('pict'), Buffer.alloc(13)),
      fullBox('pitm', 0, uint16(PICTURE_ID)),
      locationsOf(items, dataOffset),
      fullBox('iinf', 0, uint16(items.length), ...items.map(descriptionOf)),
      ...referencesOf(items),
      propertiesOf(content),
    );
  const dataOffset = kind.length + metaWith(0).length + BOX_HEADER_BYTES;
  return Buffer.concat([kind, metaWith(dataOffset), box('mdat', ...items.map(({ data }) => data))]);
}

const itemsOf = ({ frame, exif, xmp }: HeifContent): Item[] =>
  compact([
    { type: 'hvc1', data: frame.data },
    exif && { type: 'Exif', data: Buffer.concat([int32(EXIF_IDENTIFIER_BYTES), exif]) },
    xmp ? { type: 'mime', mediaType: 'application/rdf+xml', data: Buffer.from(xmp) } : null,
  ]);

function locationsOf(items: readonly Item[], dataOffset: number): Buffer {
  const locations = items.flatMap(({ data }, index) => [
    // The data lie in this file, in one piece.
    uint16(index + 1, 0, 1),
    int32(dataOffset + sumBy(items.slice(0, index), (item) => item.data.length), data.length),
  ]);
  // Offsets and lengths have four bytes each.
  return fullBox('iloc', 0, Uint8Array.of(0x44, 0), uint16(items.length), ...locations);
}

const descriptionOf = ({ type, mediaType }: Item, index: number) =>
  fullBox('infe', 2, uint16(index + 1, 0), text(`${type}\0`), text(mediaType ? `${mediaType}\0` : ''));

/** All further items describe the picture. */
function referencesOf(items: readonly Item[]): Buffer[] {
  const references = items.slice(1).map((_item, index) => box('cdsc', uint16(index + 2, 1, PICTURE_ID)));
  return references.length > 0 ? [fullBox('iref', 0, ...references)] : [];
}

function propertiesOf({ frame, width, height, colour, colorProfile }: HeifContent): Buffer {
  const { primaries, transfer, matrix } = colour;
  const isPadded = frame.width > width || frame.height > height;
  const properties = compact([
    { flags: ESSENTIAL, box: box('hvcC', frame.configuration) },
    { flags: 0, box: fullBox('ispe', 0, int32(frame.width, frame.height)) },
    { flags: 0, box: fullBox('pixi', 0, Uint8Array.of(3, BITS, BITS, BITS)) },
    colorProfile && { flags: 0, box: box('colr', text('prof'), colorProfile) },
    {
      flags: 0,
      box: box('colr', text('nclx'), uint16(primaries, transfer, matrix), Uint8Array.of(FULL_RANGE)),
    },
    // Fractions: the size of the picture, and how far its centre lies from the frame's.
    isPadded && {
      flags: ESSENTIAL,
      box: box('clap', int32(width, 1, height, 1, width - frame.width, 2, height - frame.height, 2)),
    },
  ]);
  const indexes = Uint8Array.of(
    properties.length,
    ...properties.map(({ flags }, index) => flags + index + 1),
  );
  return box(
    'iprp',
    box('ipco', ...properties.map((property) => property.box)),
    fullBox('ipma', 0, int32(1), uint16(PICTURE_ID), indexes),
  );
}

function box(type: string, ...content: Uint8Array[]): Buffer {
  const size = BOX_HEADER_BYTES + sumBy(content, ({ length }) => length);
  return Buffer.concat([int32(size), text(type), ...content]);
}

const fullBox = (type: string, version: number, ...content: Uint8Array[]) =>
  box(type, Uint8Array.of(version, 0, 0, 0), ...content);

const text = (ascii: string) => Buffer.from(ascii, 'latin1');
// Every machine that the application runs on is little-endian, and boxes are not.
const uint16 = (...values: number[]) => Buffer.from(Uint16Array.from(values).buffer).swap16();
const int32 = (...values: number[]) => Buffer.from(Int32Array.from(values).buffer).swap32();
