import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll } from 'vitest';

const folders: string[] = [];

// Runs after all that a test file does in its own `afterAll`. Windows removes no file while a program has it open.
afterAll(async () => {
  for (const folder of folders) await rm(folder, { recursive: true, force: true, maxRetries: 10 });
});

/** Makes an empty folder, which goes when the tests of the file have ended. */
export function makeTemporaryFolder(disk = tmpdir()): string {
  const folder = mkdtempSync(path.join(disk, 'kivoma-'));
  folders.push(folder);
  return folder;
}
