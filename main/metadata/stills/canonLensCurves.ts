import { chunk, range } from 'es-toolkit';
import { type Bytes, type Directory, dataOf, firstDirectory, readMovie } from '../../containers/index.ts';

const LENS_PACKET = 0x4015;
/** The second byte of the packets whose layout is known. */
const KNOWN_GENERATION = 0x30;
/**
 * After a heading, the packet's 16-bit numbers form rows of one length, filled up with zeros. Newer cameras leave empty
 * rows between them, but keep their order. The heading ends with how many numbers of a row count.
 */
const HEADING_LENGTH = 67;
const ROW_LENGTH = 23;
const FULL_BRIGHTNESS = 8191;
const UNCHANGED_SCALE = 16384;

/**
 * Each list is a count, that many knots, and as many values. The list for the colours has the values of red, then those
 * of blue.
 */
export function readCanonLensCurves(bytes: Bytes, note: Directory | null) {
  const packet = (note && dataOf(note, LENS_PACKET)) ?? packetInTrack(bytes);
  if (packet?.[1] !== KNOWN_GENERATION) return {};
  const numbers = range(Math.floor(packet.length / 2)).map((index) => packet.readUInt16LE(index * 2));
  const count = numbers[HEADING_LENGTH - 1] ?? 0;
  const rows = chunk(numbers.slice(HEADING_LENGTH), ROW_LENGTH)
    .map((row) => row.slice(0, count))
    .filter((row) => row.length === count && row.some((value) => value !== 0));
  const [
    brightness = [],
    vignetteKnots = [],
    red = [],
    blue = [],
    colourKnots = [],
    scale = [],
    scaleKnots = [],
  ] = rows;

  // The layout is not documented, so anything unexpected means: no curves.
  const isAsExpected =
    brightness[0] === FULL_BRIGHTNESS &&
    [red, blue, scale].every((values) => values[0] === UNCHANGED_SCALE) &&
    [vignetteKnots, colourKnots, scaleKnots].every((knots) => knots[0] === 0);
  if (!isAsExpected) return {};
  return {
    embeddedDistortionCoefficients: [count, ...scaleKnots, ...scale],
    embeddedVignetteCoefficients: [count, ...vignetteKnots, ...brightness],
    embeddedTcaCoefficients: [count, ...colourKnots, ...red, ...blue],
  };
}

const MAKER_NOTE = 0x927c;
/** The kinds of records that hold parts of Exif data. */
const EXIF_RECORDS = [7, 8, 9];
const RECORD_HEADING = 12;
const PART_HEADING = 8;
const MAX_PIECES = 64;

/** A CR3 file keeps a second maker note in its track of timed metadata. */
function packetInTrack(bytes: Bytes): Buffer | null {
  const sample = readMovie(bytes)?.tracks.find(({ codec }) => codec === 'CTMD')?.firstSample;
  if (!sample) return null;
  for (const record of piecesOf(bytes, sample.offset, sample.offset + sample.length)) {
    if (!EXIF_RECORDS.includes(record.kind)) continue;
    for (const part of piecesOf(bytes, record.start + RECORD_HEADING, record.end)) {
      const note = part.kind === MAKER_NOTE ? firstDirectory(bytes, part.start + PART_HEADING) : null;
      const packet = note && dataOf(note, LENS_PACKET);
      if (packet) return packet;
    }
  }
  return null;
}

/** Records and their parts both begin with their length and their kind. */
function* piecesOf(bytes: Bytes, from: number, to: number) {
  let start = from;
  for (let count = 0; count < MAX_PIECES; count++) {
    const heading = bytes.at(start, PART_HEADING);
    const end = start + (heading?.readUInt32LE() ?? 0);
    if (!heading || end < start + PART_HEADING || end > to) return;
    yield { kind: heading.readUInt16LE(4), start, end };
    start = end;
  }
}
