import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import { totalmem } from 'node:os';
import { maxBy } from 'es-toolkit';
import { messageOf } from '../../common/base/errors.ts';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import { isDngPath } from '../../common/decoding/fileKinds.ts';
import type { RawRefusal } from '../../common/decoding/rawDecoding.ts';
import { type DevelopedPart, developStrip, developWhole, type SensorData } from './developPart.ts';
import { type FullMetadata, type Library, loadLibrary, type Settings } from './libraw.ts';
import { lacksSamples } from './lostBlocks.ts';
import type { DeveloperFailure, DeveloperReport, DevelopOrder } from './messages.ts';
import { lacksPieces } from './missingPieces.ts';
import { ROOM_FOR_NAME, withNameOfSensorTwin } from './newNikons.ts';
import { createOutput } from './output.ts';
import { packedPictureOf, preferEnhancedPicture } from './packedDng/picture.ts';
import { dngWithoutSamples } from './packedDng/plainDng.ts';
import { unpack } from './packedDng/unpack.ts';
import { isCutPanasonicFile } from './panasonic.ts';
import { reportOf } from './report.ts';
import { mayClipEarly, settingsFor } from './settings.ts';
import { planStrips, stripsAtOnce, usefulStripCount } from './strips.ts';
import type { Work } from './work.ts';

const MAX_FILE_BYTES = 2 ** 30;
const HIGH_EFFICIENCY_COMPRESSIONS = [13, 14];
/** Up to this size, no picture takes all of the memory. */
const HARMLESS_PIXELS = 100_000_000;

export async function develop(
  order: DevelopOrder,
  /** Each call on a thread of its own. */
  elsewhere: Work,
): Promise<DeveloperReport | DeveloperFailure> {
  const isDng = isDngPath(order.source);
  let failure: RawRefusal = isDng ? 'DNG_SDK_INVALID_DNG' : 'RAW_INVALID_FILE';
  try {
    const file = withNameOfSensorTwin(readShared(order.source));
    using library = await loadLibrary();
    preferEnhancedPicture(file);
    const packed = packedPictureOf(file);
    const metadata = library.metadataOf(packed ? dngWithoutSamples(file, packed) : file);
    if (isHighEfficiency(metadata))
      return { error: 'HE_NOT_SUPPORTED', reason: 'High Efficiency compression' };

    failure = isDng ? 'DNG_SDK_DECODE_FAILED' : 'RAW_DECODE_FAILED';
    if (isFilmScan(metadata)) throw new Error('The file holds a finished picture');
    refuseBrokenFile(file, metadata, packed ? 80 : 8);
    const unpacked = packed && (await unpack(file, packed, elsewhere.unpackPieces));
    const picture = { library, file, samples: unpacked?.samples ?? null, metadata, order, elsewhere };
    const settings = settingsFor(metadata, order);
    const parts = await developParts(picture, settings);
    const hasGaps =
      unpacked?.hasGaps ?? (lacksPieces(file, metadata) || lacksSamples(library, file, metadata, parts));
    const whiteLevel = earlyClippingLevel(parts);
    if (whiteLevel && !settings.highlight) await developParts(picture, { ...settings, userSat: whiteLevel });
    return { ...reportOf(file, metadata, isDng), hasGaps };
  } catch (error) {
    const reason = messageOf(error);
    return isFaultOfMachine(error) ? { reason } : { error: failure, reason };
  }
}

/** A card that was pulled, a full disk, no memory left. */
function isFaultOfMachine(error: unknown): boolean {
  return error instanceof Error && ('syscall' in error || /allocat|out of memory/i.test(error.message));
}

/** What all threads see of the present file. It is used again, since the garbage collector would be late. */
let fileMemory = new SharedArrayBuffer(0);

function readShared(source: string): Uint8Array {
  const descriptor = openSync(source, 'r');
  try {
    const { size } = fstatSync(descriptor);
    if (size > MAX_FILE_BYTES) throw new Error('The file is too large');
    if (fileMemory.byteLength < size + ROOM_FOR_NAME)
      fileMemory = new SharedArrayBuffer(size + ROOM_FOR_NAME);
    const file = new Uint8Array(fileMemory, 0, size);
    for (let filled = 0; filled < size; ) {
      const count = readSync(descriptor, file, filled, size - filled, filled);
      if (count === 0) throw new Error('The file became shorter while it was read');
      filled += count;
    }
    return file;
  } finally {
    closeSync(descriptor);
  }
}

/** LibRaw knows High Efficiency files of only some bodies, and would make noise of the others. */
function isHighEfficiency({ dng_version, nikon }: FullMetadata): boolean {
  return !dng_version && HIGH_EFFICIENCY_COMPRESSIONS.includes(nikon?.NEFCompression ?? 0);
}

/** Nikon's film scanners write finished pictures into NEF files, which LibRaw would turn white. */
const isFilmScan = ({ dng_version, camera_model }: FullMetadata) =>
  !dng_version && camera_model.includes('COOLSCAN');

/**
 * Fails for a file that is too short for its picture. JPEG XL fits up to 80 pixels into a byte, any other compression
 * up to 8.
 */
function refuseBrokenFile(file: Uint8Array, metadata: FullMetadata, pixelsPerByte: number): void {
  const pixels = metadata.raw_width * metadata.raw_height;
  // A damaged size would fill the memory.
  if (pixels > Math.max(HARMLESS_PIXELS, pixelsPerByte * file.length))
    throw new Error('The file is too short for its picture');
  if (isCutPanasonicFile(file, metadata)) throw new Error('The sensor data is cut off');
}

interface Picture extends SensorData {
  library: Library;
  metadata: FullMetadata;
  order: DevelopOrder;
  elsewhere: Work;
}

async function developParts(picture: Picture, settings: Settings): Promise<DevelopedPart[]> {
  const { library, file, samples, metadata, order, elsewhere } = picture;
  const output = { path: order.target, width: metadata.width, height: metadata.height };
  const count = order.strips ?? usefulStripCount(metadata);
  const strips = planStrips(metadata, settings, count, samples !== null);
  if (strips.length === 0) return [developWhole(library, picture, settings, order.target)];

  createOutput(output);
  const parts: (DevelopedPart | null)[] = [];
  await forEachConcurrent(stripsAtOnce(metadata, totalmem()), strips, async (strip, index) => {
    const stripOrder = { file, samples, settings, strip, output };
    // This thread develops the last strip itself, and can start no other thread meanwhile.
    const isLast = index === strips.length - 1;
    parts[index] = isLast ? developStrip(library, stripOrder) : await elsewhere.developStrip(stripOrder);
  });
  if (parts.every((part) => part !== null)) return parts;
  // Another library, since this one remembers the bounds of its strip.
  using another = await loadLibrary();
  return [developWhole(another, picture, settings, order.target)];
}

/** The value at which the sensor really clips, where that is too far below its white level. */
function earlyClippingLevel(parts: DevelopedPart[]): number | null {
  const levels = maxBy(parts, (part) => part.levels.brightest)?.levels;
  const isPink = parts.some((part) => part.hasPinkHighlights);
  return isPink && levels && mayClipEarly(levels) ? levels.brightest : null;
}
