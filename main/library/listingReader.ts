// The thread that reads the listing. It ends by itself, and its connection to the library with it.
import path from 'node:path';
import { parentPort } from 'node:worker_threads';
import { findSidecars } from '../../common/library/sidecars.ts';
import {
  getMixedDirectories,
  getThumbnailDir,
  openCacheForReading,
  readPackedFiles,
} from '../store/index.ts';
import { setUserDataFolder } from '../userDataFolder.ts';

export interface Reading {
  userData: string;
  showJpegSidecars: boolean;
}

parentPort?.once('message', ({ userData, showJpegSidecars }: Reading) => {
  setUserDataFolder(userData);
  openCacheForReading();
  const hidden = getMixedDirectories().flatMap(({ directory, fileNames }) =>
    findSidecars(fileNames, showJpegSidecars).map((fileName) => directory + fileName),
  );
  for (const files of readPackedFiles(hidden, getThumbnailDir() + path.sep)) {
    // The bytes are transferred, not copied.
    const columns = Object.values(files.columns).map(({ buffer }) => buffer);
    parentPort?.postMessage(files, columns);
  }
});
