import { mkdirSync } from 'node:fs';
import path from 'node:path';
import { afterEach, beforeEach } from 'vitest';
import { makeTemporaryFolder } from '../../../common/testing/temporaryFolder.ts';
import { closeLibrary, openLibrary } from '../../store/index.ts';
import { setUserDataFolder } from '../../userDataFolder.ts';

/**
 * Gives each test a library of its own and a folder for files. Answers a function that makes the path of a file there
 * from its name.
 */
export function withLibrary(): (fileName: string) => string {
  let folder: string;
  beforeEach(() => {
    folder = makeTemporaryFolder();
    setUserDataFolder(path.join(folder, 'user-data'));
    openLibrary();
    mkdirSync(path.join(folder, 'files'));
  });
  afterEach(() => closeLibrary());
  return (fileName) => path.join(folder, 'files', fileName);
}
