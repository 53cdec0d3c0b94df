import { readdir } from 'node:fs/promises';
import path from 'node:path';
import { getMountPoint } from './mountPoint.ts';
import type { VolumeSystem } from './system.ts';
import { sameVolumeUUID, type Volumes } from './volumes.ts';

const SYSTEM_DISK = '/';
/**
 * The volume with the user's files on a Mac's own disk. Users see it and "/" as one disk: "/Users", for example, lies
 * on it. "/" itself is a snapshot of the system, which gets another identity with each update. So this volume's
 * identity counts.
 */
export const MAC_DATA_VOLUME = '/System/Volumes/Data';

export async function readMacVolumes(system: VolumeSystem): Promise<Volumes> {
  const mountPoints = [SYSTEM_DISK, ...(await listMountPoints(system.volumesFolder))];
  const volumes = await Promise.all(
    mountPoints.map(async (mountPoint) => ({ mountPoint, identity: await readIdentity(system, mountPoint) })),
  );
  return {
    haveIdentities: true,
    getVolumeUUID(folderPath) {
      const wanted = getMountPoint(folderPath, 'darwin');
      return volumes.find(({ mountPoint }) => isSamePath(mountPoint, wanted))?.identity ?? null;
    },
    findMountPointByUUID(wanted) {
      const found = volumes.filter(({ identity }) => identity !== null && sameVolumeUUID(identity, wanted));
      // A cloned disk has the identity of its original. While both are mounted, either could be the wrong one.
      const mountPoint = found.length === 1 ? found[0]?.mountPoint : undefined;
      return mountPoint === undefined || mountPoint === SYSTEM_DISK ? null : mountPoint;
    },
  };
}

/** Leaves out links: among the volumes, there is one to the system disk. */
async function listMountPoints(volumesFolder: string): Promise<string[]> {
  const entries = await readdir(volumesFolder, { withFileTypes: true }).catch(() => []);
  return entries.filter((entry) => entry.isDirectory()).map(({ name }) => path.join(volumesFolder, name));
}

async function readIdentity({ run }: VolumeSystem, mountPoint: string): Promise<string | null> {
  const volume = mountPoint === SYSTEM_DISK ? MAC_DATA_VOLUME : mountPoint;
  const description = await run('diskutil', ['info', volume]).catch(() => '');
  return identityIn(description, 'Volume UUID') ?? identityIn(description, 'Partition UUID');
}

/** An identity ends with its line: where it is missing, the next line must not be taken for it. */
const identityIn = (description: string, label: string) =>
  new RegExp(`${label}:[ \\t]*([\\da-f-]+)\\s*$`, 'im').exec(description)?.[1] ?? null;

/** An accented letter can be written as one character or as two; the system takes both for the same name. */
const isSamePath = (left: string, right: string) => left.normalize() === right.normalize();
