import { type Box, boxAt, boxesIn, contentOf } from './boxes.ts';
import { type ByteRange, type Bytes, wholeOf } from './bytes.ts';

/** The main picture of a HEIF file. */
export interface HeifPicture {
  /** As stored, before the turn. */
  width: number;
  height: number;
  /** The turn that shows it upright, as an Exif orientation; null when the container says nothing of it. */
  orientation: number | null;
  /** Per channel. */
  bitDepths: number[];
  /** Of the HEVC coding; null for other codings. */
  coding: { profile: number; chroma: number; lumaBits: number; chromaBits: number } | null;
  /** By their numbers in ITU-T H.273: primaries 9 is BT.2020, transfer 18 is HLG. */
  colour: { primaries: number; transfer: number; matrix: number } | null;
  /** The ICC profile. */
  colorProfile: ByteRange | null;
  /** How many tiles make up the picture; null when it is stored in one piece. */
  tiles: { columns: number; rows: number } | null;
  /** The TIFF structure of the Exif data. */
  exif: ByteRange | null;
  xmp: ByteRange | null;
}

interface Item {
  id: number;
  type: string;
  /** The media type of items of the type "mime". */
  media: string;
}

/** The types of items that hold Exif data, XMP data and addresses. */
const METADATA = ['Exif', 'mime', 'uri '];
/** More than any camera writes. */
const MAX_ITEMS = 4096;

/** Null when the file holds no HEIF picture. */
export function readHeif(bytes: Bytes): HeifPicture | null {
  const meta = metaOf(bytes);
  if (!meta) return null;
  const primary = readPrimary(contentOf(bytes, boxAt(bytes, meta, 'pitm')));
  const items = readItems(bytes, meta);
  const picture = items.find(({ id }) => id === primary);
  if (!picture) return null;

  const properties = propertiesOf(bytes, meta, picture.id);
  const locations = readLocations(bytes, meta);
  const partOf = (item: Item | undefined) => (item && locations.get(item.id)) ?? null;
  const isGrid = picture.type === 'grid';
  const tile = isGrid ? firstSourceOf(bytes, meta, picture.id) : null;
  const coded = tile === null ? properties : propertiesOf(bytes, meta, tile);
  const { colour, colorProfile } = readColour(bytes, properties);
  return {
    ...readSize(bytes, properties),
    orientation: readOrientation(bytes, properties),
    bitDepths: readBitDepths(bytes, properties),
    coding: readCoding(bytes, coded),
    // Some cameras describe the colours of the tiles only.
    colour: colour ?? readColour(bytes, coded).colour,
    colorProfile,
    tiles: isGrid ? readGrid(contentOf(bytes, partOf(picture))) : null,
    exif: tiffIn(bytes, partOf(items.find(({ type }) => type === 'Exif'))),
    xmp: partOf(items.find(({ media }) => media === 'application/rdf+xml')),
  };
}

/** Where the pictures of a HEIF file lie, or their tiles. None in a file of another kind. */
export function picturesOfHeif(bytes: Bytes): ByteRange[] {
  const meta = metaOf(bytes);
  if (!meta) return [];
  const locations = readLocations(bytes, meta);
  const pictures = readItems(bytes, meta).filter(({ type }) => !METADATA.includes(type));
  return pictures.flatMap(({ id }) => locations.get(id) ?? []);
}

/** What describes the pictures, or a clip, without the version and flags that stand before it. */
export function metaOf(bytes: Bytes): ByteRange | null {
  const box = boxAt(bytes, wholeOf(bytes), 'meta');
  return box && { offset: box.offset + 4, length: box.length - 4 };
}

function readPrimary(content: Buffer | null): number | null {
  if (!content || content.length < 6) return null;
  return numbersFrom(content, 4).number(content[0] === 0 ? 2 : 4);
}

function readItems(bytes: Bytes, meta: ByteRange): Item[] {
  const list = boxAt(bytes, meta, 'iinf');
  const version = list && bytes.at(list.offset, 1)?.[0];
  if (!list || version == null) return [];
  const header = version === 0 ? 6 : 8;
  const entries = boxesIn(bytes, { offset: list.offset + header, length: list.length - header });
  return [...entries].flatMap((entry) => readItem(contentOf(bytes, entry)));
}

function readItem(content: Buffer | null): Item[] {
  const version = content?.[0] ?? 0;
  const afterId = version === 2 ? 6 : 8;
  if (!content || version < 2 || content.length < afterId + 6) return [];
  const [, media = ''] = content.toString('latin1', afterId + 6).split('\0');
  return [
    {
      id: version === 2 ? content.readUInt16BE(4) : content.readUInt32BE(4),
      type: content.toString('latin1', afterId + 2, afterId + 6),
      media,
    },
  ];
}

/** The properties of an item, in the order in which they apply. */
function propertiesOf(bytes: Bytes, meta: ByteRange, id: number): Box[] {
  const container = boxAt(bytes, meta, 'iprp', 'ipco');
  const content = contentOf(bytes, boxAt(bytes, meta, 'iprp', 'ipma'));
  if (!container || !content) return [];
  const all = [...boxesIn(bytes, container)];
  return indexesOf(content, id).flatMap((index) => all[index - 1] ?? []);
}

function indexesOf(associations: Buffer, wanted: number): number[] {
  const idLength = associations[0] === 0 ? 2 : 4;
  const isLong = ((associations[3] ?? 0) & 1) === 1;
  let at = 8;
  while (at + idLength + 1 <= associations.length) {
    const id = associations.readUIntBE(at, idLength);
    const count = associations.readUInt8(at + idLength);
    const first = at + idLength + 1;
    at = first + count * (isLong ? 2 : 1);
    if (id !== wanted) continue;
    const indexes = associations.subarray(first, at);
    // The highest bit says whether a reader must know the property.
    if (!isLong) return [...indexes].map((index) => index & 0x7f);
    return Array.from({ length: indexes.length >> 1 }, (_, n) => indexes.readUInt16BE(n * 2) & 0x7fff);
  }
  return [];
}

const property = (bytes: Bytes, properties: Box[], type: string) =>
  contentOf(bytes, properties.find((box) => box.type === type) ?? null);

function readSize(bytes: Bytes, properties: Box[]) {
  const size = property(bytes, properties, 'ispe');
  if (!size || size.length < 12) return { width: 0, height: 0 };
  return { width: size.readUInt32BE(4), height: size.readUInt32BE(8) };
}

/** Exif orientations by quarter turns to the right, plain and for a picture mirrored before. */
const PLAIN = [1, 6, 3, 8];
const MIRRORED = [2, 7, 4, 5];

function readOrientation(bytes: Bytes, properties: Box[]): number | null {
  if (!properties.some(({ type }) => type === 'irot' || type === 'imir')) return null;
  let turns = 0;
  let isMirrored = false;
  for (const { type, offset } of properties) {
    const setting = type === 'irot' || type === 'imir' ? bytes.at(offset, 1)?.[0] : undefined;
    if (setting === undefined) continue;
    if (type === 'irot') {
      // Stored as turns to the left.
      turns -= setting & 3;
    } else {
      // 1 exchanges left and right; 0 exchanges top and bottom, which is the same and half a turn.
      turns = ((setting & 1) === 1 ? 0 : 2) - turns;
      isMirrored = !isMirrored;
    }
  }
  return (isMirrored ? MIRRORED : PLAIN)[turns & 3] ?? 1;
}

function readBitDepths(bytes: Bytes, properties: Box[]): number[] {
  const depths = property(bytes, properties, 'pixi');
  return depths ? [...depths.subarray(5, 5 + (depths[4] ?? 0))] : [];
}

function readCoding(bytes: Bytes, properties: Box[]) {
  const setup = property(bytes, properties, 'hvcC');
  if (!setup || setup.length < 19) return null;
  return {
    profile: setup.readUInt8(1) & 0x1f,
    chroma: setup.readUInt8(16) & 3,
    lumaBits: (setup.readUInt8(17) & 7) + 8,
    chromaBits: (setup.readUInt8(18) & 7) + 8,
  };
}

/** A picture may have both kinds of colour description. */
function readColour(bytes: Bytes, properties: Box[]): Pick<HeifPicture, 'colour' | 'colorProfile'> {
  const found: Pick<HeifPicture, 'colour' | 'colorProfile'> = { colour: null, colorProfile: null };
  for (const { type, offset, length } of properties) {
    if (type !== 'colr') continue;
    const content = bytes.at(offset, Math.min(length, 10));
    const kind = content?.toString('latin1', 0, 4);
    if (kind === 'nclx' && content?.length === 10) {
      found.colour = {
        primaries: content.readUInt16BE(4),
        transfer: content.readUInt16BE(6),
        matrix: content.readUInt16BE(8),
      };
    } else if (kind === 'prof' || kind === 'rICC') {
      found.colorProfile = { offset: offset + 4, length: length - 4 };
    }
  }
  return found;
}

function readGrid(content: Buffer | null) {
  return content && content.length >= 4
    ? { rows: content.readUInt8(2) + 1, columns: content.readUInt8(3) + 1 }
    : null;
}

/** The first of the items that a derived picture is made of. */
function firstSourceOf(bytes: Bytes, meta: ByteRange, id: number): number | null {
  const references = boxAt(bytes, meta, 'iref');
  if (!references) return null;
  const idLength = bytes.at(references.offset, 1)?.[0] === 0 ? 2 : 4;
  const inner = { offset: references.offset + 4, length: references.length - 4 };
  for (const { type, offset } of boxesIn(bytes, inner)) {
    const reference = type === 'dimg' ? bytes.at(offset, idLength * 2 + 2) : null;
    if (reference?.readUIntBE(0, idLength) === id) return reference.readUIntBE(idLength + 2, idLength);
  }
  return null;
}

/** Where the data of each item lies in the file, by its number. Those that are scattered are left out. */
function readLocations(bytes: Bytes, meta: ByteRange): Map<number, ByteRange> {
  const found = new Map<number, ByteRange>();
  const locations = contentOf(bytes, boxAt(bytes, meta, 'iloc'));
  if (!locations || locations.length < 8) return found;
  const version = locations.readUInt8(0);
  const [offsetSize, lengthSize] = halvesOf(locations.readUInt8(4));
  const [baseSize, secondSize] = halvesOf(locations.readUInt8(5));
  const indexSize = version === 0 ? 0 : secondSize;
  const next = numbersFrom(locations, version < 2 ? 8 : 10);
  const innerData = boxAt(bytes, meta, 'idat');

  for (let count = 0; count < MAX_ITEMS && !next.isAtEnd(); count++) {
    const id = next.number(version < 2 ? 2 : 4);
    const isInBox = version > 0 && next.number(2) === 1;
    next.skip(2);
    const base = next.number(baseSize);
    const pieces = next.number(2);
    if (pieces !== 1) {
      next.skip(pieces * (indexSize + offsetSize + lengthSize));
      continue;
    }
    next.skip(indexSize);
    const origin = isInBox ? innerData?.offset : 0;
    const offset = base + next.number(offsetSize);
    const length = next.number(lengthSize);
    if (origin !== undefined) found.set(id, { offset: origin + offset, length });
  }
  return found;
}

const halvesOf = (byte: number): [number, number] => [byte >> 4, byte & 15];

/** Numbers of 0, 2, 4 or 8 bytes, one after another; 0 behind the end. */
function numbersFrom(data: Buffer, start: number) {
  let at = start;
  return {
    isAtEnd: () => at >= data.length,
    skip(size: number) {
      at += size;
    },
    number(size: number): number {
      const from = at;
      at += size;
      if (size === 0 || at > data.length) return 0;
      return size === 8 ? Number(data.readBigUInt64BE(from)) : data.readUIntBE(from, Math.min(size, 6));
    },
  };
}

/** The Exif item begins with the distance to its TIFF structure, which some programs leave out. */
function tiffIn(bytes: Bytes, item: ByteRange | null): ByteRange | null {
  const start = item && bytes.at(item.offset, 4);
  if (!item || !start) return null;
  if (/^(II\*\0|MM\0\*)/.test(start.toString('latin1'))) return item;
  const skipped = 4 + start.readUInt32BE();
  return skipped <= item.length ? { offset: item.offset + skipped, length: item.length - skipped } : null;
}
