/**
 * Puts files on the disk so that nobody ever finds half of one, and none is replaced by surprise. Use these functions
 * to write or move a user's files: disks are pulled, fill up and lose power at any moment. Work that takes photos out
 * of their folders, or brings them back, runs in `withPhotoLock`.
 */
export { ensureFolder } from './ensureFolder.ts';
export { exists, isSameFile } from './fileStatus.ts';
export { computeFileSha256, readInChunks, sha256Readable } from './hashing.ts';
export { assertDiskIsThere, onItsDisk, openOutputFolder } from './outputFolder.ts';
export { saveBeforeMoves, withPhotoLock } from './photoLock.ts';
export {
  deleteVersion,
  discard,
  flush,
  flushName,
  moveWithoutOverwrite,
  onceReleased,
  putInPlace,
  replaceFile,
  tryHardLink,
} from './putInPlace.ts';
export { spelledAsOnDisk } from './spelledAsOnDisk.ts';
export { removeUnfinishedFiles, withPartialFile } from './unfinishedFiles.ts';
export { newPartialPath, writeWhole } from './writeWhole.ts';
