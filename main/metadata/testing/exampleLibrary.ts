import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach } from 'vitest';
import { closeCache, initCache } from '../../store/index.ts';
import { setUserDataFolder } from '../../userDataFolder.ts';

/** For tests: each gets a library of its own, and a folder for files, in which the answer names one. */
export function withLibrary(): (fileName: string) => string {
  let folder: string;
  beforeEach(() => {
    folder = mkdtempSync(path.join(tmpdir(), 'kivo-metadata-'));
    setUserDataFolder(path.join(folder, 'user-data'));
    initCache();
    mkdirSync(path.join(folder, 'files'));
  });
  afterEach(() => {
    closeCache();
    rmSync(folder, { recursive: true });
  });
  return (fileName) => path.join(folder, 'files', fileName);
}
