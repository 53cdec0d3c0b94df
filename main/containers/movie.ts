import { boxAt, boxesIn, contentOf } from './boxes.ts';
import { type ByteRange, type Bytes, wholeOf } from './bytes.ts';

export interface Movie {
  /** In milliseconds since 1970; null when the camera left it out. */
  createdAt: number | null;
  durationSeconds: number;
  tracks: Track[];
}

export interface Track {
  /** "vide", "soun", "tmcd" ... */
  kind: string;
  /** The four letters of its coding, such as "avc1". */
  codec: string;
  /** As shown before any turn; 0 for sound. */
  width: number;
  height: number;
  /** The turn that shows it upright, as an Exif orientation. */
  orientation: number;
  durationSeconds: number;
  sampleCount: number;
  firstSample: ByteRange | null;
}

/** From 1904, where the times of these files begin, to 1970. */
const SECONDS_TO_1970 = 2_082_844_800;

/** The headers of a clip or of any other file with tracks; null when it has none. */
export function readMovie(bytes: Bytes): Movie | null {
  const movie = boxAt(bytes, wholeOf(bytes), 'moov');
  if (!movie) return null;
  const header = readTimes(contentOf(bytes, boxAt(bytes, movie, 'mvhd')));
  const tracks = [...boxesIn(bytes, movie)].filter(({ type }) => type === 'trak');
  return {
    createdAt: header?.created ? (header.created - SECONDS_TO_1970) * 1000 : null,
    durationSeconds: header?.durationSeconds ?? 0,
    tracks: tracks.map((track) => readTrack(bytes, track)),
  };
}

function readTrack(bytes: Bytes, track: ByteRange): Track {
  const media = boxAt(bytes, track, 'mdia') ?? { offset: 0, length: 0 };
  const samples = boxAt(bytes, media, 'minf', 'stbl') ?? { offset: 0, length: 0 };
  const handler = boxAt(bytes, media, 'hdlr');
  const descriptions = boxAt(bytes, samples, 'stsd');
  const times = readTimes(contentOf(bytes, boxAt(bytes, media, 'mdhd')));
  return {
    kind: textAt(bytes, handler, 8),
    codec: textAt(bytes, descriptions, 12),
    ...readFrame(contentOf(bytes, boxAt(bytes, track, 'tkhd'))),
    durationSeconds: times?.durationSeconds ?? 0,
    ...readSamples(bytes, samples),
  };
}

const textAt = (bytes: Bytes, box: ByteRange | null, offset: number) =>
  (box && bytes.at(box.offset + offset, 4)?.toString('latin1')) ?? '';

/** "mvhd" and "mdhd" begin alike. */
function readTimes(header: Buffer | null) {
  const isLong = header?.[0] === 1;
  if (!header || header.length < (isLong ? 32 : 20)) return null;
  const created = isLong ? Number(header.readBigUInt64BE(4)) : header.readUInt32BE(4);
  const unitsPerSecond = header.readUInt32BE(isLong ? 20 : 12);
  const duration = isLong ? Number(header.readBigUInt64BE(24)) : header.readUInt32BE(16);
  return { created, durationSeconds: unitsPerSecond ? duration / unitsPerSecond : 0 };
}

function readFrame(trackHeader: Buffer | null) {
  const isLong = trackHeader?.[0] === 1;
  const matrix = isLong ? 52 : 40;
  if (!trackHeader || trackHeader.length < matrix + 44) return { width: 0, height: 0, orientation: 1 };
  return {
    // Fixed-point numbers with 16 bits behind the point.
    width: trackHeader.readUInt32BE(matrix + 36) >>> 16,
    height: trackHeader.readUInt32BE(matrix + 40) >>> 16,
    orientation: orientationOf(trackHeader.readInt32BE(matrix), trackHeader.readInt32BE(matrix + 4)),
  };
}

/** Where the matrix takes the upper edge: to the right, down, up or back. */
function orientationOf(alongX: number, alongY: number): number {
  if (alongX !== 0) return alongX > 0 ? 1 : 3;
  if (alongY !== 0) return alongY > 0 ? 6 : 8;
  return 1;
}

function readSamples(bytes: Bytes, samples: ByteRange) {
  const sizes = boxAt(bytes, samples, 'stsz');
  const header = sizes && bytes.at(sizes.offset, 12);
  const sampleCount = header?.readUInt32BE(8) ?? 0;
  if (!sizes || !header || sampleCount === 0) return { sampleCount, firstSample: null };
  // Either all samples have one size, or a table of their sizes follows.
  const length = header.readUInt32BE(4) || bytes.at(sizes.offset + 12, 4)?.readUInt32BE();
  const offset = firstChunk(bytes, samples);
  return { sampleCount, firstSample: length && offset ? { offset, length } : null };
}

function firstChunk(bytes: Bytes, samples: ByteRange): number | null {
  const offsets = boxAt(bytes, samples, 'stco');
  if (offsets) return bytes.at(offsets.offset + 8, 4)?.readUInt32BE() ?? null;
  const longOffsets = boxAt(bytes, samples, 'co64');
  const first = longOffsets && bytes.at(longOffsets.offset + 8, 8);
  return first && Number(first.readBigUInt64BE());
}
