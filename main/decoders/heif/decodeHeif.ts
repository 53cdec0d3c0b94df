import { readFile } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import path from 'node:path';
import { failureOf, type Outcome } from '../../../common/base/outcome.ts';
import type { HeifAnswer, HeifQuestion } from '../../../helpers/heifDecoder/messages.ts';
import { HelperPool, helperScript, inTemporaryFolder } from '../../programs/index.ts';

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
export const HEIF_DECODERS = Math.min(availableParallelism(), 8);

const TIMEOUT_MS = 60_000;
const decoders = new HelperPool<HeifQuestion, HeifAnswer>(helperScript('heifDecoder'), {
  size: HEIF_DECODERS,
  idleMs: 10_000,
});

/** Decodes a HEIF file in a process of its own. Never rejects. */
export async function decodeHeif(
  filePath: string,
  { depth = 8, longEdge, signal }: HeifRequest = {},
): Promise<Outcome<DecodedHeif>> {
  try {
    return await inTemporaryFolder('kivo-heif-', async (folder) => {
      const target = path.join(folder, 'picture.tif');
      const question: HeifQuestion = { source: filePath, target, depth, longEdge };
      const answer = await decoders.ask(question, { timeoutMs: TIMEOUT_MS, signal });
      return answer.ok ? { ...answer, tiff: await readFile(target) } : answer;
    });
  } catch (error) {
    return failureOf(error);
  }
}
