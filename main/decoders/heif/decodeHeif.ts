import { readFile } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import path from 'node:path';
import { clamp } from 'es-toolkit';
import { failureOf, type Outcome } from '../../../common/base/outcome.ts';
import type { HeifAnswer, HeifQuestion } from '../../../helpers/heifDecoder/messages.ts';
import { type Bytes, findUnheededOrientation, inspectFile, readHeif } from '../../containers/index.ts';
import { HelperPool, helperScript, inTemporaryFolder } from '../../programs/index.ts';
import { MemoryLimit } from './memoryLimit.ts';

interface HeifRequest {
  /** Bits of a sample, 8 when absent. */
  depth?: 8 | 16;
  /** The length that the long edge shall at least have: a smaller picture is there sooner. */
  longEdge?: number;
  signal?: AbortSignal;
}

interface DecodedHeif {
  ok: true;
  /** An uncompressed TIFF file with the colour profile inside, for `sharp`. */
  tiff: Buffer;
  width: number;
  height: number;
  /** The turn that the file asks for, as an EXIF orientation. The pixels are turned already. */
  appliedOrientation: number;
  /** Whether parts that are damaged or cut off were left green. */
  hasGaps: boolean;
  /** Whether the samples are HLG values. */
  isHLG: boolean;
}

/** How many files are decoded side by side at most. */
const HEIF_DECODERS = Math.min(availableParallelism(), 8);

const newPool = (idleMs: number) =>
  new HelperPool<HeifQuestion, HeifAnswer>(helperScript('heifDecoder'), { size: HEIF_DECODERS, idleMs });
const decoders = newPool(10_000);
/** A decoder's memory never shrinks, so after a large picture it ends. */
const largeDecoders = newPool(0);
const LARGE_PICTURE_PIXELS = 50_000_000;

const memoryLimit = new MemoryLimit();
const DECODER_BYTES = 100_000_000;
/** The memory that each pixel takes, by the bits of a sample. */
const PIXEL_BYTES = { 8: 5, 16: 11 };

const TIMEOUT_MS = 60_000;
const TIMEOUT_MS_PER_PIXEL = 0.0005;

/** How many pictures of this size fit into the memory that all decoders together may take. */
export function heifDecodersFor(pixels: number): number {
  return clamp(Math.floor(memoryLimit.bytes / memoryFor(pixels, 8)), 1, HEIF_DECODERS);
}

const memoryFor = (pixels: number, depth: 8 | 16) => DECODER_BYTES + pixels * PIXEL_BYTES[depth];

/** Decodes a HEIF file in a process of its own. Never rejects. */
export async function decodeHeif(
  filePath: string,
  { depth = 8, longEdge, signal }: HeifRequest = {},
): Promise<Outcome<DecodedHeif>> {
  try {
    return await inTemporaryFolder('kivo-heif-', async (folder) => {
      const { pixels = 0, orientation = 1 } = (await inspectFile(filePath, headerOf)) ?? {};
      const target = path.join(folder, 'picture.tif');
      const question: HeifQuestion = { source: filePath, target, depth, orientation, longEdge };
      const timeoutMs = TIMEOUT_MS + pixels * TIMEOUT_MS_PER_PIXEL;
      const pool = pixels > LARGE_PICTURE_PIXELS ? largeDecoders : decoders;
      const answer = await memoryLimit.run(memoryFor(pixels, depth), () =>
        pool.ask(question, { timeoutMs, signal }),
      );
      return answer.ok ? { ...answer, tiff: await readFile(target) } : answer;
    });
  } catch (error) {
    return failureOf(error);
  }
}

function headerOf(bytes: Bytes) {
  const { width = 0, height = 0 } = readHeif(bytes) ?? {};
  return { pixels: width * height, orientation: findUnheededOrientation(bytes) };
}
