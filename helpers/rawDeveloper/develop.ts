import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import { maxBy } from 'es-toolkit';
import { messageOf } from '../../common/base/errors.ts';
import { isDngPath } from '../../common/decoding/fileKinds.ts';
import type { RawRefusal } from '../../common/decoding/rawDecoding.ts';
import { type DevelopedPart, developStrip, developWhole, type StripOrder } from './developPart.ts';
import { type FullMetadata, type Library, loadLibrary, type Settings } from './libraw.ts';
import { lacksSamples } from './lostBlocks.ts';
import type { DeveloperFailure, DeveloperReport } from './messages.ts';
import { lacksPieces } from './missingPieces.ts';
import { ROOM_FOR_NAME, withNameOfSensorTwin } from './newNikons.ts';
import { createOutput } from './output.ts';
import { isCutPanasonicFile } from './panasonic.ts';
import { reportOf } from './report.ts';
import { type DevelopOptions, mayClipEarly, settingsFor } from './settings.ts';
import { planStrips, usefulStripCount } from './strips.ts';

export interface DevelopOrder extends DevelopOptions {
  source: string;
  target: string;
  /** By default as many as suit the picture and the machine. */
  strips?: number;
}

/** Develops a strip on another thread. */
type DevelopElsewhere = (order: StripOrder) => Promise<DevelopedPart | null>;

const MAX_FILE_BYTES = 2 ** 30;
const HIGH_EFFICIENCY_COMPRESSIONS = [13, 14];
/** Up to this size, no picture takes all of the memory. */
const HARMLESS_PIXELS = 100_000_000;

export async function develop(
  order: DevelopOrder,
  elsewhere: DevelopElsewhere,
): Promise<DeveloperReport | DeveloperFailure> {
  const isDng = isDngPath(order.source);
  let failure: RawRefusal = isDng ? 'DNG_SDK_INVALID_DNG' : 'RAW_INVALID_FILE';
  try {
    const file = withNameOfSensorTwin(readShared(order.source));
    const library = await loadLibrary();
    const metadata = library.metadataOf(file);
    if (isHighEfficiency(metadata))
      return { error: 'HE_NOT_SUPPORTED', reason: 'High Efficiency compression' };

    failure = isDng ? 'DNG_SDK_DECODE_FAILED' : 'RAW_DECODE_FAILED';
    if (hasAbsurdSize(file, metadata)) throw new Error('The file is too short for its picture');
    if (isCutPanasonicFile(file, metadata)) throw new Error('The sensor data is cut off');
    const picture = { library, file, metadata, order, elsewhere };
    const settings = settingsFor(metadata, order);
    const parts = await developParts(picture, settings);
    const hasGaps = lacksPieces(file, metadata) || lacksSamples(library, file, metadata, parts);
    const whiteLevel = earlyClippingLevel(parts);
    if (whiteLevel && !settings.highlight) await developParts(picture, { ...settings, userSat: whiteLevel });
    return { ...reportOf(metadata, isDng), hasGaps };
  } catch (error) {
    const reason = messageOf(error);
    return isFaultOfMachine(error) ? { reason } : { error: failure, reason };
  }
}

/** A card that was pulled, a full disk, no memory left. */
function isFaultOfMachine(error: unknown): boolean {
  return error instanceof Error && ('syscall' in error || /allocat|out of memory/i.test(error.message));
}

/** Into memory that all threads see. */
function readShared(source: string): Uint8Array {
  const descriptor = openSync(source, 'r');
  try {
    const { size } = fstatSync(descriptor);
    if (size > MAX_FILE_BYTES) throw new Error('The file is too large');
    const file = new Uint8Array(new SharedArrayBuffer(size + ROOM_FOR_NAME), 0, size);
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

/** LibRaw knows only some of the bodies that write it, and would make noise of the others' files. */
function isHighEfficiency({ dng_version, nikon }: FullMetadata): boolean {
  return !dng_version && HIGH_EFFICIENCY_COMPRESSIONS.includes(nikon?.NEFCompression ?? 0);
}

/** Whether a damaged size would fill the memory. Sensor data have more than a bit for each pixel. */
function hasAbsurdSize(file: Uint8Array, { raw_width, raw_height }: FullMetadata): boolean {
  return raw_width * raw_height > Math.max(HARMLESS_PIXELS, 8 * file.length);
}

interface Picture {
  library: Library;
  file: Uint8Array;
  metadata: FullMetadata;
  order: DevelopOrder;
  elsewhere: DevelopElsewhere;
}

async function developParts(picture: Picture, settings: Settings): Promise<DevelopedPart[]> {
  const { library, file, metadata, order, elsewhere } = picture;
  const output = { path: order.target, width: metadata.width, height: metadata.height };
  const strips = planStrips(metadata, settings, order.strips ?? usefulStripCount(metadata));
  const [own, ...others] = strips.map((strip) => ({ file, settings, strip, output }));
  if (!own) return [developWhole(library, file, settings, order.target)];

  createOutput(output);
  const developHere = async () => developStrip(library, own);
  const parts = await Promise.all([...others.map(elsewhere), developHere()]);
  if (parts.every((part) => part !== null)) return parts;
  // Another library, since this one remembers the bounds of its strip.
  return [developWhole(await loadLibrary(), file, settings, order.target)];
}

/** The value at which the sensor really clips, where that is too far below its white level. */
function earlyClippingLevel(parts: DevelopedPart[]): number | null {
  const levels = maxBy(parts, (part) => part.levels.brightest)?.levels;
  const isPink = parts.some((part) => part.hasPinkHighlights);
  return isPink && levels && mayClipEarly(levels) ? levels.brightest : null;
}
