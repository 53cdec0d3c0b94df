import { rmSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';

const inUse = new Set<string>();

/** A step that the end of the application interrupts can't remove its folder itself. */
process.on('exit', () => {
  for (const folder of inUse) {
    try {
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
    } catch (error) {
      console.warn(`[programs] could not remove ${folder}:`, error);
    }
  }
});

/** Gives a step a folder of its own, which is gone when the step has ended, well or badly. */
export async function inTemporaryFolder<T>(
  prefix: string,
  step: (folder: string) => T | Promise<T>,
): Promise<T> {
  const folder = await mkdtemp(path.join(tmpdir(), prefix));
  inUse.add(folder);
  try {
    return await step(folder);
  } finally {
    // Windows holds the files of a program for a moment after its end.
    await rm(folder, { recursive: true, force: true, maxRetries: 5 }).catch((error) =>
      console.warn(`[programs] could not remove ${folder}:`, error),
    );
    inUse.delete(folder);
  }
}
