import { rmSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';

const inUse = new Set<string>();
/** Windows holds the files of a program for a moment after its end. */
const REMOVAL = { recursive: true, force: true, maxRetries: 5 };

/** A step that the end of the application interrupts can't remove its folder itself. */
process.on('exit', () => {
  for (const folder of inUse) {
    try {
      rmSync(folder, REMOVAL);
    } catch (error) {
      console.warn(`[programs] could not remove ${folder}:`, error);
    }
  }
});

/** A folder for what outlasts a single step. It is removed when the application ends, at the latest. */
export async function newTemporaryFolder(prefix: string): Promise<string> {
  const folder = await mkdtemp(path.join(tmpdir(), prefix));
  inUse.add(folder);
  return folder;
}

export async function removeTemporaryFolder(folder: string): Promise<void> {
  await rm(folder, REMOVAL);
  inUse.delete(folder);
}

/** Gives a step a folder of its own, which is gone when the step has ended, well or badly. */
export async function inTemporaryFolder<T>(
  prefix: string,
  step: (folder: string) => T | Promise<T>,
): Promise<T> {
  const folder = await newTemporaryFolder(prefix);
  try {
    return await step(folder);
  } finally {
    await removeTemporaryFolder(folder).catch((error) =>
      console.warn(`[programs] could not remove ${folder}:`, error),
    );
  }
}
