/**
 * Which volumes are mounted, and where, and whether they answer. Each system tells it in its own way. Read users' files
 * through `askDisk`, since a share that has stopped answering keeps every thread that asks it. No answer doesn't mean
 * that a file is gone: `pathExists` then says `undefined`, not `false`.
 */
export {
  askDisk,
  diskFolderOf,
  diskOf,
  isDiskSilent,
  isDiskSlow,
  isFileStuck,
  onDiskState,
  settleThreads,
  untilDiskIsSlow,
} from './askDisk.ts';
export { isBareMountPoint } from './bareMountPoint.ts';
export { isContentHere, isOnlyInCloud } from './cloudFiles.ts';
export { SilentDisk, WAKE_LIMIT_MS } from './disk.ts';
export { foldersAsVolumes } from './foldersAsVolumes.ts';
export { MAC_DATA_VOLUME } from './macVolumes.ts';
export { listMountedVolumes } from './mountedVolumes.ts';
export { getMountPoint, remountedPath } from './mountPoint.ts';
export { pathExists } from './pathExists.ts';
export { readVolumes } from './readVolumes.ts';
export { readDirectoryDeviceId, setVolumeSystem, type VolumeSystem, volumeSystem } from './system.ts';
export { sameVolumeUUID, type Volumes } from './volumes.ts';
