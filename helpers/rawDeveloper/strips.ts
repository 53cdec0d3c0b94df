// LibRaw's WebAssembly has one thread, so a large picture is developed in strips, each by a library of its own.
import { availableParallelism } from 'node:os';
import { range } from 'es-toolkit';
import type { Rectangle } from '../../common/base/rectangle.ts';
import type { FullMetadata, Settings } from './libraw.ts';
import { isBayer, isXTrans } from './settings.ts';
import { turnedPart, turnedSize } from './turn.ts';

export interface Strip {
  /** The sensor's rows that are developed, in the form that LibRaw takes. */
  cropbox: [left: number, top: number, width: number, height: number];
  /** Where they lie in the upright picture. */
  developed: Rectangle;
  /** The same without the rows that were developed only so that the edges come out right. */
  kept: Rectangle;
}

/** A multiple of the height of every colour pattern, and more than any interpolation looks around. */
const STEP = 24;
/** LibRaw throws on lower strips. */
const MIN_XTRANS_ROWS = 512;
/** Every strip unpacks the whole file, so more gain little, and take much memory. */
const MAX_STRIPS = 5;
const MIN_STRIP_PIXELS = 2_000_000;
/** The hungriest interpolation fits so many pixels into the 2 GB that a library can have. */
const MAX_STRIP_PIXELS = 20_000_000;

export function usefulStripCount({ width, height }: FullMetadata): number {
  const pixels = width * height;
  const forSpeed = Math.min(MAX_STRIPS, availableParallelism(), Math.floor(pixels / MIN_STRIP_PIXELS));
  return Math.max(forSpeed, Math.min(2 * MAX_STRIPS, Math.ceil(pixels / MAX_STRIP_PIXELS)));
}

/** What a strip takes for each pixel of the whole picture, since it unpacks all of that. */
const STRIP_BYTES_PER_PIXEL = 8;

/** How many strips a computer with so much memory develops side by side: together they may take a third of it. */
export function stripsAtOnce({ width, height }: FullMetadata, memoryBytes: number): number {
  return Math.max(1, Math.floor(memoryBytes / 3 / (width * height * STRIP_BYTES_PER_PIXEL)));
}

/**
 * No strips when the picture has to be developed whole. `isUnpacked` tells whether its samples are in memory already.
 */
export function planStrips(
  metadata: FullMetadata,
  settings: Settings,
  wanted: number,
  isUnpacked: boolean,
): Strip[] {
  const sensor = turnedSize(metadata, metadata.flip);
  const minRows = isXTrans(metadata) ? MIN_XTRANS_ROWS + STEP : 2 * STEP;
  const count = Math.min(wanted, Math.floor(sensor.height / minRows));
  if (count < 2 || !isDivisible(metadata, settings, isUnpacked)) return [];

  const startOf = (index: number) =>
    index === count ? sensor.height : Math.round((sensor.height * index) / count / STEP) * STEP;
  const rows = (top: number, bottom: number) =>
    turnedPart({ x: 0, y: top, w: sensor.width, h: bottom - top }, sensor, metadata.flip);

  return range(count).map((index) => {
    const top = Math.max(0, startOf(index) - STEP);
    const bottom = Math.min(sensor.height, startOf(index + 1) + STEP);
    return {
      cropbox: [0, top, sensor.width, bottom - top],
      developed: rows(top, bottom),
      kept: rows(startOf(index), startOf(index + 1)),
    };
  });
}

function isDivisible(metadata: FullMetadata, { halfSize }: Settings, isUnpacked: boolean): boolean {
  const hasSquarePixels = (metadata.pixel_aspect ?? 1) === 1;
  // Of interpolated colours, each strip would unpack three times as much as there is to develop.
  return (isBayer(metadata) || isXTrans(metadata) || isUnpacked) && hasSquarePixels && !halfSize;
}
