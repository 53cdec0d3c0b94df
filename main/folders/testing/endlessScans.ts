// For tests: a process that scans all roots of a library, over and over, until it is killed.
import path from 'node:path';
import { openLibrary } from '../../store/index.ts';
import { setUserDataFolder } from '../../userDataFolder.ts';
import { foldersAsVolumes, setVolumeSystem } from '../../volumes/index.ts';
import { refresh } from './examplePhotos.ts';

/** Two scans end within this time, on a machine that does little else. */
export const TWO_SCANS_MS = 300;

if (import.meta.main) await scanUntilKilled(process.argv[2] ?? '');

async function scanUntilKilled(folder: string): Promise<never> {
  setVolumeSystem(foldersAsVolumes(path.join(folder, 'Volumes')));
  setUserDataFolder(path.join(folder, 'user-data'));
  openLibrary();
  console.log('begun');
  for (;;) await refresh();
}
