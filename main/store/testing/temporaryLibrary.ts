import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach } from 'vitest';
import { setUserDataFolder } from '../../userDataFolder.ts';
import { closeCache, getCachePath } from '../open.ts';

/** For tests: each gets a user-data folder of its own, in which it can open a library with `initCache`. */
export function withTemporaryUserData(): void {
  let folder: string;
  beforeEach(() => {
    folder = mkdtempSync(path.join(tmpdir(), 'kivoma-'));
    setUserDataFolder(folder);
    mkdirSync(getCachePath());
  });
  afterEach(() => {
    closeCache();
    rmSync(folder, { recursive: true });
  });
}
