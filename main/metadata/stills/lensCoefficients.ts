/*
 * Finds the coefficients that a camera stored for correcting its lens, and returns them as plain
 * lists of numbers. `readCoefficients` picks the reader by maker; most readers search the
 * directories of the file for a tag and decode what it holds. A reader that doesn't find its data
 * returns an empty object. The lists keep the form of each maker, so they mean something only
 * together with the maker's name.
 */
import type { CameraMaker } from '../../../common/metadata/cameraMakers.ts';
import type { EmbeddedLensCorrection } from '../../../common/metadata/embeddedLensCorrection.ts';
import {
  allDirectories,
  type Bytes,
  type Directory,
  dataOf,
  findValue,
  firstDirectory,
  numbersOf,
  rafParts,
} from '../../containers/index.ts';
import { readCanonLensCurves } from './canonLensCurves.ts';

/** How a lens distorts, by the maker's own model. Most stand beside the sensor data, not in the maker note. */
type Coefficients = Partial<
  Pick<
    EmbeddedLensCorrection,
    'embeddedDistortionCoefficients' | 'embeddedVignetteCoefficients' | 'embeddedTcaCoefficients'
  >
>;

/**
 * Null marks a maker without a reader. The type demands an entry for each maker, so a new one
 * doesn't compile until it is decided here.
 */
const READERS: Record<CameraMaker, ((bytes: Bytes, note: Directory | null) => Coefficients) | null> = {
  canon: readCanonLensCurves,
  fujifilm: ofFujifilm,
  leica: ofPanasonic,
  nikon: ofNikon,
  olympus: null,
  panasonic: ofPanasonic,
  pentax: null,
  ricoh: null,
  sony: ofSony,
};

export const readCoefficients = (bytes: Bytes, maker: CameraMaker, note: Directory | null): Coefficients =>
  READERS[maker]?.(bytes, note) ?? {};

/**
 * The tag can stand in any directory of the file, so all are searched, and the first that has it
 * wins.
 */
function directoryWith(bytes: Bytes, tag: number): Directory | null {
  for (const directory of allDirectories(bytes)) if (directory && findValue(directory, tag)) return directory;
  return null;
}

/**
 * `readLensCorrection` takes any array, even an empty one, as a sign that there are coefficients,
 * so an empty list has to become null.
 */
const orNull = (list: number[]) => (list.length > 0 ? list : null);

/** A record with a heading and a TIFF structure of its own, in which each correction is a record again. */
const NIKON_INFORMATION = 0xc7d5;
const NIKON_HEADING = 10;
/**
 * Each offset is the start of a fraction: four bytes of numerator, then four of denominator.
 */
const NIKON_DISTORTION = { tag: 5, offsets: [0x14, 0x1c, 0x24] };
const NIKON_VIGNETTE = { tag: 6, offsets: [0x24, 0x34, 0x44] };

function ofNikon(bytes: Bytes): Coefficients {
  const directory = directoryWith(bytes, NIKON_INFORMATION);
  const value = directory && findValue(directory, NIKON_INFORMATION);
  const information = value && firstDirectory(bytes, value.offset + NIKON_HEADING);
  if (!information) return {};
  return {
    embeddedDistortionCoefficients: quotients(information, NIKON_DISTORTION),
    embeddedVignetteCoefficients: quotients(information, NIKON_VIGNETTE),
  };
}

function quotients(information: Directory, { tag, offsets }: typeof NIKON_DISTORTION): number[] | null {
  const data = dataOf(information, tag);
  // The last fraction has to fit as well: for the distortion that takes 0x24 + 8 = 44 bytes.
  // Reading beyond the end of a buffer would throw.
  if (!data || data.length < Math.max(...offsets) + 8) return null;
  // The byte order is that of the record's own TIFF structure, not that of the file around it.
  const numberAt = (at: number) =>
    information.tiff.isLittleEndian ? data.readInt32LE(at) : data.readInt32BE(at);
  // A denominator of 0 gives Infinity or NaN, which is dropped, so the list can have fewer than
  // three numbers.
  return orNull(offsets.map((at) => numberAt(at) / numberAt(at + 4)).filter(Number.isFinite));
}

const SONY_VIGNETTE = 0x7032;
const SONY_TCA = 0x7035;
const SONY_DISTORTION = 0x7037;

function ofSony(bytes: Bytes): Coefficients {
  // The other two lists are read from the directory that holds the distortion, so without that tag
  // none of the three is found.
  const directory = directoryWith(bytes, SONY_DISTORTION);
  if (!directory) return {};
  /** Their count stands before the values. */
  const listOf = (tag: number) => {
    const numbers = numbersOf(directory, tag);
    // [3, 10, 20, 30] begins with the count of the rest and becomes [10, 20, 30]. A list that
    // doesn't begin so is kept whole.
    return orNull(numbers[0] === numbers.length - 1 ? numbers.slice(1) : numbers);
  };
  return {
    embeddedDistortionCoefficients: listOf(SONY_DISTORTION),
    embeddedVignetteCoefficients: listOf(SONY_VIGNETTE),
    embeddedTcaCoefficients: listOf(SONY_TCA),
  };
}

const FUJIFILM_LISTS = [0xf00b, 0xf00f, 0xf010];
/** Cameras differ in which tag holds which list. Only the list for the colours has one of these lengths. */
const FUJIFILM_TCA_LENGTHS = [29, 31];

function ofFujifilm(bytes: Bytes): Coefficients {
  const { sensor } = rafParts(bytes);
  if (!sensor) return {};
  // Empty lists go first, because the remaining ones are told apart by length and order alone.
  const lists = FUJIFILM_LISTS.map((tag) => numbersOf(sensor, tag)).filter((list) => list.length > 0);
  const tca = lists.find(({ length }) => FUJIFILM_TCA_LENGTHS.includes(length)) ?? null;
  // Without the list for the colours, the first is the distortion and the second the vignette. A
  // single list left over therefore counts as distortion.
  const [distortion = null, vignette = null] = lists.filter((list) => list !== tca);
  return {
    embeddedDistortionCoefficients: distortion,
    embeddedVignetteCoefficients: vignette,
    embeddedTcaCoefficients: tca,
  };
}

const PANASONIC_CORRECTION = 0x119;
/** The indexes of a, b and c among its 16-bit numbers, and that of the scale. */
const PANASONIC_PARAMETERS = [8, 4, 11];
const PANASONIC_SCALE = 5;

function ofPanasonic(bytes: Bytes): Coefficients {
  const directory = directoryWith(bytes, PANASONIC_CORRECTION);
  const data = directory && dataOf(directory, PANASONIC_CORRECTION);
  // The parameters are known only for a record of 32 bytes, that is sixteen 16-bit numbers.
  if (data?.length !== 32) return {};
  // Signed numbers become fractions from -1 to just below 1: 16384 gives 0.5.
  const parameter = (index: number) => data.readInt16LE(index * 2) / 32768;
  // A stored 0 means a scale of 1, and 0.25 gives 1 / 1.25 = 0.8. It follows a, b and c as the
  // fourth number.
  const scale = 1 / (1 + parameter(PANASONIC_SCALE));
  return { embeddedDistortionCoefficients: [...PANASONIC_PARAMETERS.map(parameter), scale] };
}
