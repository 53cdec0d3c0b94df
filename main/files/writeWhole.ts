import { randomUUID } from 'node:crypto';
import { writeFile } from 'node:fs/promises';
import path from 'node:path';
import { discard, putInPlace } from './putInPlace.ts';

const runId = randomUUID();
let partialCount = 0;

/** How all hidden names of this run begin in the target's folder. */
export const partialPrefix = (target: string) => path.join(path.dirname(target), `.kivoma-${runId}-`);

/** A hidden name beside the target that nobody else uses. It is short, as the target's may be as long as names get. */
export const newPartialPath = (target: string) => `${partialPrefix(target)}${++partialCount}.partial`;

interface WriteOptions {
  /** Without it, the write fails with the code "EEXIST" when something lies at the target. */
  mayReplace: boolean;
  /** Where the data lies until it is whole. */
  partialPath?: string;
}

/** The target holds either all of the data or what it held before, whatever fails and whenever the power does. */
export async function writeWhole(
  target: string,
  data: Uint8Array | string,
  { mayReplace, partialPath = newPartialPath(target) }: WriteOptions,
): Promise<void> {
  try {
    await writeFile(partialPath, data);
    await putInPlace(partialPath, target, mayReplace);
  } catch (error) {
    await discard(partialPath);
    throw error;
  }
}
