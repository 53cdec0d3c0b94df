import { isEqual } from 'es-toolkit';
import { listMountedVolumes } from './mountedVolumes.ts';
import { getWindowsUNCShare } from './mountPoint.ts';
import type { VolumeSystem } from './system.ts';
import { sameVolumeUUID, type Volumes } from './volumes.ts';

/** Identities by drive letter. That of a network share is "unc:" and the share's name, such as \\nas\media. */
type Drives = ReadonlyMap<string, string>;

export async function readWindowsVolumes(system: VolumeSystem): Promise<Volumes> {
  const shares = await readMappedShares(system);
  const disks = await mountedDisks(system, shares);
  return {
    haveIdentities: true,
    getVolumeUUID(folderPath) {
      const share = getWindowsUNCShare(folderPath);
      if (share) return `unc:${share}`;
      const letter = /^[a-z](?=:)/i.exec(folderPath)?.[0].toUpperCase() ?? '';
      return disks.get(letter) ?? shares.get(letter) ?? null;
    },
    findMountPointByUUID(identity) {
      const letter =
        letterOf(disks, (disk) => disk === identity) ??
        letterOf(shares, (share) => sameVolumeUUID(share, identity));
      return letter ? `${letter}:\\` : null;
    },
  };
}

const letterOf = (drives: Drives, isWanted: (identity: string) => boolean) =>
  [...drives].find(([, identity]) => isWanted(identity))?.[0];

/** A disk that was just mounted may not be identified at once. */
const LOOK_AGAIN_MS = 10_000;
let lastLook: { system: VolumeSystem; mounted: string[]; at: number; disks: Promise<Drives> } | undefined;

/** PowerShell takes a second or more, so the disks are read anew only when others are mounted. */
async function mountedDisks(system: VolumeSystem, shares: Drives): Promise<Drives> {
  const mounted = await listMountedVolumes();
  if (lastLook?.system === system && isEqual(lastLook.mounted, mounted)) {
    const isRecent = performance.now() - lastLook.at < LOOK_AGAIN_MS;
    const disks = await lastLook.disks;
    const isIdentified = ([letter = '']: string) => disks.has(letter) || shares.has(letter);
    if (isRecent || mounted.every(isIdentified)) return disks;
  }
  lastLook = { system, mounted, at: performance.now(), disks: readDisks(system) };
  return lastLook.disks;
}

async function readDisks({ run }: VolumeSystem): Promise<Drives> {
  const script = 'Get-Volume | Select-Object -Property DriveLetter, UniqueId | ConvertTo-Json';
  try {
    const printed: unknown = JSON.parse(await run('powershell', ['-NoProfile', '-Command', script]));
    // A single volume is printed without a list around it.
    const disks = [printed].flat().filter(isDisk);
    return new Map(disks.map((disk) => [disk.DriveLetter, disk.UniqueId]));
  } catch {
    return new Map();
  }
}

/** Volumes without a letter, such as recovery partitions, are listed too. */
function isDisk(volume: unknown): volume is { DriveLetter: string; UniqueId: string } {
  if (typeof volume !== 'object' || volume === null) return false;
  if (!('DriveLetter' in volume && 'UniqueId' in volume)) return false;
  return (
    /^[A-Z]$/.test(String(volume.DriveLetter)) && typeof volume.UniqueId === 'string' && !!volume.UniqueId
  );
}

/**
 * The list of mapped drives is set in narrow columns, where the end of a share's name cannot be found for sure. So
 * only the letters are taken from it; then each drive is asked for by itself.
 */
async function readMappedShares({ run }: VolumeSystem): Promise<Drives> {
  const netUse = (...drive: string[]) => run('net', ['use', ...drive]).catch(() => '');
  const letters = (await netUse()).match(/\b[A-Z](?=:\s+\\\\)/g) ?? [];
  const descriptions = await Promise.all(letters.map((letter) => netUse(`${letter}:`)));
  return new Map(
    letters.flatMap((letter, index) => {
      const share = shareIn(descriptions[index] ?? '');
      return share ? [[letter, `unc:${share}`]] : [];
    }),
  );
}

/** Labels are in the language of the system, but only the share's name begins with two backslashes. */
const shareIn = (description: string) => /\s(\\\\.+?)\s*$/m.exec(description)?.[1];
