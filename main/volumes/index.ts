/** Which volumes are mounted, and where. Each system tells it in its own way. */
export { foldersAsVolumes } from './foldersAsVolumes.ts';
export { MAC_DATA_VOLUME } from './macVolumes.ts';
export { listMountedVolumes } from './mountedVolumes.ts';
export { getMountPoint, remountedPath } from './mountPoint.ts';
export { pathExists, WAKE_LIMIT_MS } from './pathExists.ts';
export { readVolumes } from './readVolumes.ts';
export { readDirectoryDeviceId, setVolumeSystem, type VolumeSystem, volumeSystem } from './system.ts';
export { sameVolumeUUID, type Volumes } from './volumes.ts';
