import { statSync } from 'node:fs';
import { realpath, stat } from 'node:fs/promises';
import { hasPathPrefix } from '../../common/base/paths.ts';
import { runTool, type Tool } from './runTool.ts';

/** All that this folder asks the system. Tests replace it as a whole. */
export interface VolumeSystem {
  readonly platform: NodeJS.Platform;
  /** The folder in which macOS mounts volumes, each under its name. */
  readonly volumesFolder: string;
  /** What a tool of the system prints. Rejects when the tool fails or takes too long. */
  run(tool: Tool, args: readonly string[]): Promise<string>;
  /** Rejects when there is nothing at the path, or it cannot be reached. On a dead network share this takes long. */
  access(path: string): Promise<void>;
  /**
   * Whether the volume of a folder is mounted on a Mac. The system makes a folder for each volume that it mounts, and can
   * leave it behind when the volume has gone.
   */
  isMounted(folderPath: string): Promise<boolean>;
  /** The number of the device that a folder lies on. Throws when there is no folder at the path. */
  deviceOf(folderPath: string): bigint;
}

export const realSystem: VolumeSystem = {
  platform: process.platform,
  volumesFolder: '/Volumes',
  run: runTool,
  // Uses `stat`, since some shares that are gone still allow access to their own folder.
  access: async (path) => void (await stat(path)),
  async isMounted(folderPath) {
    // Among the volumes, there is a link to the system disk.
    const place = await realpath(folderPath);
    const { volumesFolder } = this;
    if (place === volumesFolder || !hasPathPrefix(place, volumesFolder)) return true;
    return (await stat(place)).dev !== (await stat(volumesFolder)).dev;
  },
  deviceOf(folderPath) {
    const status = statSync(folderPath, { bigint: true });
    if (!status.isDirectory()) throw new Error(`Not a folder: ${folderPath}`);
    return status.dev;
  },
};

let system = realSystem;

export const volumeSystem = (): VolumeSystem => system;

export function setVolumeSystem(replacement: VolumeSystem): void {
  system = replacement;
}

/**
 * The number of the device that a folder lies on, in decimal; null when there is no such folder. Answers at once, so
 * that it can prove inside a transaction that a volume is still the one that was there before. Nothing else goes on
 * until the disk answers, so ask `pathExists` first. Except on Windows, devices get new numbers at each mount: don't
 * store them.
 */
export function readDirectoryDeviceId(folderPath: string): string | null {
  try {
    return String(system.deviceOf(folderPath));
  } catch {
    return null;
  }
}
