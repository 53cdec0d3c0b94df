import { range } from 'es-toolkit';
import type { CameraMaker } from '../../common/metadata/cameraMakers.ts';
import type { ByteRange, Bytes } from './bytes.ts';
import { type Directory, directoryAt, findValue, firstDirectory, type Tiff } from './tiff.ts';

export interface MakerNote extends ByteRange {
  /** Whose tags they are. */
  maker: Maker;
  /** Its `tiff.base` is where this maker's offsets count from. Null when the note holds no directory. */
  directory: Directory | null;
}

export type Maker = CameraMaker | 'apple' | 'sigma' | 'unknown';

interface Layout {
  maker: Maker;
  /** With what the note begins. */
  headings: string[];
  /** Where the directory begins, counted from the start of the note. */
  directory: number;
  /** Offsets count from the surrounding TIFF structure, from the note, or from the start of the file. */
  base: 'tiff' | 'note' | 'file';
}

/** The first layout whose heading fits holds. */
const LAYOUTS: Layout[] = [
  { maker: 'nikon', headings: ['Nikon\0\x01'], directory: 8, base: 'tiff' },
  { maker: 'sony', headings: ['SONY ', '\0\0SONY PIC\0', 'VHAB     \0'], directory: 12, base: 'tiff' },
  { maker: 'olympus', headings: ['OM SYSTEM\0'], directory: 16, base: 'note' },
  { maker: 'olympus', headings: ['OLYMPUS\0'], directory: 12, base: 'note' },
  { maker: 'olympus', headings: ['OLYMP\0', 'EPSON\0', 'MINOL\0', 'CAMER\0'], directory: 8, base: 'tiff' },
  { maker: 'panasonic', headings: ['Panasonic'], directory: 12, base: 'tiff' },
  { maker: 'pentax', headings: ['PENTAX \0', 'SAMSUNG\0'], directory: 10, base: 'note' },
  { maker: 'pentax', headings: ['AOC\0'], directory: 6, base: 'tiff' },
  { maker: 'pentax', headings: ['RICOH\0II', 'RICOH\0MM'], directory: 8, base: 'note' },
  { maker: 'ricoh', headings: ['Ricoh', 'RICOH'], directory: 8, base: 'tiff' },
  { maker: 'leica', headings: ['LEICA CAMERA AG\0'], directory: 18, base: 'tiff' },
  { maker: 'leica', headings: ['LEICA\0\x02\xff'], directory: 8, base: 'file' },
  { maker: 'leica', headings: ['LEICA0', ...leica(1, 4, 5, 6, 7, 16, 26)], directory: 8, base: 'note' },
  { maker: 'leica', headings: ['LEICA\0'], directory: 8, base: 'tiff' },
  { maker: 'apple', headings: ['Apple iOS\0'], directory: 14, base: 'note' },
  { maker: 'sigma', headings: ['SIGMA\0', 'FOVEON\0'], directory: 10, base: 'tiff' },
];

function leica(...generations: number[]): string[] {
  return generations.map((generation) => `LEICA\0${String.fromCharCode(generation)}`);
}

/** Makers, known by the camera's make, whose notes may begin with the directory itself. */
const UNMARKED: [Maker, RegExp][] = [
  ['canon', /^canon/i],
  ['nikon', /^nikon/i],
  ['sony', /^sony/i],
  ['pentax', /^(pentax|asahi)/i],
  ['fujifilm', /^fuji/i],
  ['ricoh', /^ricoh/i],
];

/** Reads the frame of a maker note: whose it is, where its tags begin and what its offsets mean. */
export function readMakerNote(tiff: Tiff, note: ByteRange, make: string): MakerNote | null {
  const start = tiff.bytes.at(note.offset, Math.min(note.length, 20));
  if (!start) return null;
  const heading = start.toString('latin1');

  // This kind of note brings a TIFF header of its own.
  if (heading.startsWith('Nikon\0\x02')) {
    return { ...note, maker: 'nikon', directory: firstDirectory(tiff.bytes, note.offset + 10) };
  }
  if (/^(FUJIFILM|GENERALE)/.test(heading) && start.length >= 12) {
    const within = { ...tiff, base: note.offset, isLittleEndian: true };
    return { ...note, maker: 'fujifilm', directory: directoryAt(within, start.readUInt32LE(8)) };
  }

  const layout =
    LAYOUTS.find(({ headings }) => headings.some((each) => heading.startsWith(each))) ?? unmarkedLayout(make);
  const base = { tiff: tiff.base, note: note.offset, file: 0 }[layout.base];
  const directory = ownDirectory(tiff, base, note.offset + layout.directory);
  const mayBeMoved = directory && layout.maker === 'canon';
  return { ...note, maker: layout.maker, directory: mayBeMoved ? withTrueBase(directory, note) : directory };
}

/**
 * Finds where the offsets in a Canon note count from. Programs that edit a file move the note, and often leave its
 * offsets as they were. Two signs tell by how much it was moved. Its values begin right behind the directory; and most
 * notes end with the offset at which the camera wrote them, which some programs leave even when they correct all
 * others.
 */
function withTrueBase(directory: Directory, note: ByteRange): Directory {
  const { tiff, entries, offset } = directory;
  const tags = range(0, entries.byteLength, 12).map((entry) => entries.getUint16(entry, tiff.isLittleEndian));
  const values = tags.flatMap((tag) => findValue(directory, tag) ?? []).filter(({ length }) => length > 4);
  const first = Math.min(...values.map((value) => value.offset));
  const gap = first - (offset + entries.byteLength + 4);
  if (!Number.isFinite(gap) || gap === 0) return directory;

  const end = tiff.bytes.at(note.offset + note.length - 8, 8);
  const hasOrigin = end && /^(49492a00|4d4d002a)/.test(end.toString('hex'));
  const origin = hasOrigin ? (end[0] === 0x49 ? end.readUInt32LE(4) : end.readUInt32BE(4)) : null;
  const isOutside = first < offset + entries.byteLength || first >= note.offset + note.length;
  const guess = isOutside ? -gap : 0;
  const shift = origin === null ? guess : note.offset - origin - tiff.base;
  const isBetter = Math.abs(gap + shift) < Math.abs(gap);
  return { ...directory, tiff: { ...tiff, base: tiff.base + (isBetter ? shift : guess) } };
}

function unmarkedLayout(make: string): Omit<Layout, 'headings'> {
  const maker = UNMARKED.find(([, name]) => name.test(make))?.[0] ?? 'unknown';
  return { maker, directory: 0, base: 'tiff' };
}

/**
 * A note may have another byte order than the file around it. No note has as many as 256 entries, so the
 * order in which the count is the smaller one is right.
 */
function ownDirectory(tiff: Tiff, base: number, offset: number): Directory | null {
  const count = tiff.bytes.at(offset, 2);
  if (!count) return null;
  const isLittleEndian = count.readUInt16LE() < count.readUInt16BE();
  return directoryAt({ bytes: tiff.bytes, base, isLittleEndian, isBig: false }, offset - base);
}

/** More than any converter writes. */
const MAX_PIECES = 128;

/**
 * A converted DNG keeps the maker note in a private block: a heading, then pieces with a name, a length and data. The
 * data of the note's piece begin with its byte order and its offset in the original file.
 */
export function noteOfConverted(bytes: Bytes, block: ByteRange): { note: ByteRange; base: number } | null {
  if (bytes.at(block.offset, 6)?.toString('latin1') !== 'Adobe\0') return null;
  const end = block.offset + block.length;
  let offset = block.offset + 6;
  for (let count = 0; count < MAX_PIECES && offset + 14 <= end; count++) {
    const piece = bytes.at(offset, 14);
    if (!piece) return null;
    const length = piece.readUInt32BE(4);
    if (piece.toString('latin1', 0, 4) === 'MakN' && length > 6) {
      const note = { offset: offset + 14, length: length - 6 };
      return { note, base: note.offset - piece.readUInt32BE(10) };
    }
    // Pieces begin at even offsets.
    offset += 8 + length + (length % 2);
  }
  return null;
}
