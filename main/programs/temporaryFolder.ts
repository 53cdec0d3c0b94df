import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';

/** Gives a step a folder of its own, which is gone when the step has ended, well or badly. */
export async function inTemporaryFolder<T>(
  prefix: string,
  step: (folder: string) => T | Promise<T>,
): Promise<T> {
  const folder = await mkdtemp(path.join(tmpdir(), prefix));
  try {
    return await step(folder);
  } finally {
    // Windows holds the files of a program for a moment after its end.
    await rm(folder, { recursive: true, force: true, maxRetries: 5 }).catch((error) =>
      console.warn(`[programs] could not remove ${folder}:`, error),
    );
  }
}
