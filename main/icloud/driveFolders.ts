// Our folders in iCloud Drive. The system carries their files to the cloud and back.
import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import path from 'node:path';
import { Mutex } from 'es-toolkit';
import { hasErrorCode } from '../../common/base/errors.ts';
import { parseRecordJson, type UnknownRecord } from '../../common/base/json.ts';
import { withLock } from '../../common/base/withLock.ts';
import { exists, writeWhole } from '../files/index.ts';
import { macSystem } from '../helperBridge/index.ts';

const CONTAINER = 'Library/Mobile Documents/iCloud~com~kivo~reelscope/Documents';

function driveFolder(name: string): string | null {
  const mac = macSystem();
  return mac && path.join(mac.homeFolder, CONTAINER, name);
}

/** Null on other systems than macOS. */
export const getICloudLutDir = () => driveFolder('luts');
export const getICloudScrubDir = () => driveFolder('scrub');

const mutex = new Mutex();

/** Empty when the file is missing or damaged. Rejects when it can't be read now, so that it is not written over. */
export async function readDriveRecord(filePath: string): Promise<UnknownRecord> {
  try {
    return parseRecordJson(await readFile(filePath, 'utf8')) ?? {};
  } catch (error) {
    if (hasErrorCode(error, 'ENOENT')) return {};
    throw error;
  }
}

/** Changes follow one another, so that none is lost. */
export function changeDriveRecord(
  filePath: string,
  change: (record: UnknownRecord) => object,
): Promise<void> {
  return withLock(mutex, async () => {
    const changed = change(await readDriveRecord(filePath));
    await mkdir(path.dirname(filePath), { recursive: true });
    await writeWhole(filePath, JSON.stringify(changed), { mayReplace: true });
  });
}

/** Deletes a folder, and answers how many files and folders it held at any depth. */
export function clearICloudDirectory(folder: string | null): Promise<number> {
  return withLock(mutex, async () => {
    if (!folder || !(await exists(folder))) return 0;
    const entries = await readdir(folder, { recursive: true }).catch(() => []);
    await rm(folder, { recursive: true, force: true });
    return entries.length;
  });
}
