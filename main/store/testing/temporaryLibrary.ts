import { mkdirSync } from 'node:fs';
import { afterEach, beforeEach } from 'vitest';
import { makeTemporaryFolder } from '../../../common/testing/temporaryFolder.ts';
import { setUserDataFolder } from '../../userDataFolder.ts';
import { closeLibrary, getCachePath } from '../open.ts';

/** For tests: each gets a user-data folder of its own, in which it can open a library with `openLibrary`. */
export function withTemporaryUserData(): void {
  let folder: string;
  beforeEach(() => {
    folder = makeTemporaryFolder();
    setUserDataFolder(folder);
    mkdirSync(getCachePath());
  });
  afterEach(() => closeLibrary());
}
