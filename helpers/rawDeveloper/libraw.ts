import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { RawImageData, RawSensorData } from 'libraw-wasm';
import load, { type FullMetadata, type Settings } from 'libraw-wasm/dist/libraw.js';
import { turnedSize } from './turn.ts';

export type { FullMetadata, RawSensorData, Settings };

export interface Development {
  /** Turned upright. */
  image: RawImageData;
  /** The brightest value of the sensor data, and the value that counts as white. Both are above the black level. */
  levels: { brightest: number; white: number };
}

/** LibRaw for one picture, which goes with it. All of a thread share a memory, which never shrinks. */
export interface Library extends Disposable {
  /** Its width and height are those of the upright picture. */
  metadataOf(file: Uint8Array): FullMetadata;
  develop(file: Uint8Array, settings: Settings): Development;
  /** The samples of the whole sensor that the last development was made from, where each belongs to one colour. */
  sensorData(): RawSensorData | undefined;
}

const complaints: string[] = [];
/** Null before the first library, and after one has failed: its memory may be damaged. */
let memory: ReturnType<typeof load> | null = null;

export async function loadLibrary(): Promise<Library> {
  memory ??= loadModule();
  const own = memory;
  const { LibRaw } = await own;
  complaints.length = 0;
  const owned = new DisposableStack();
  const raw = owned.adopt(new LibRaw(), (raw) => raw.delete());

  return {
    metadataOf: (file) =>
      orThrow('LibRaw does not know this kind of file', () => {
        raw.open(file, {});
        return withUprightSize(raw.metadata(true));
      }),
    develop(file, settings) {
      const image = orThrow('LibRaw cannot decode the sensor data', () => {
        raw.open(file, settings);
        return raw.imageData();
      });
      // Of damaged data LibRaw makes a picture all the same.
      const damage = complaints.find((line) => /data corrupted|unexpected end of file/i.test(line));
      if (damage || !image) throw new Error(damage ?? 'LibRaw made no picture');
      // The garbage collector would be late: it sees the memory of one thread only.
      owned.defer(() => image.data.buffer.transfer(0));
      const { data_maximum: brightest, maximum: white } = raw.metadata(true).color_data;
      return { image, levels: { brightest, white } };
    },
    sensorData: () => orThrow('LibRaw has no sensor data', () => raw.rawImageData()),
    [Symbol.dispose]() {
      if (own === memory) owned.dispose();
    },
  };
}

function loadModule() {
  const wasmBinary = readFileSync(createRequire(import.meta.url).resolve('libraw-wasm/dist/libraw.wasm'));
  return load({ wasmBinary, printErr: (line) => complaints.push(line) });
}

/** The package gives the upright width and height for every turn, except that it forgets to swap them for `flip` 4. */
function withUprightSize(metadata: FullMetadata): FullMetadata {
  return metadata.flip === 4 ? { ...metadata, ...turnedSize(metadata, metadata.flip) } : metadata;
}

/** The library's own exceptions say nothing. */
function orThrow<Result>(message: string, call: () => Result): Result {
  try {
    return call();
  } catch (error) {
    memory = null;
    throw error instanceof Error ? error : new Error(message);
  }
}
