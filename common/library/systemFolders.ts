/** What Windows puts on every disk. Letter case differs from disk to disk. */
const SYSTEM_FOLDERS = ['$recycle.bin', 'system volume information'];

/** Whether a folder holds nothing of the user's but deleted files. */
export const isSystemFolder = (name: string) => SYSTEM_FOLDERS.includes(name.toLowerCase());

/**
 * On a Mac's own disk: the system with a second path to all files, and what programs keep for themselves. iCloud Drive
 * and other services keep the user's files among these.
 */
const OF_MAC_SYSTEM =
  /^\/(System|Users\/(?!Shared\/)[^/]+\/Library\/(?!(CloudStorage|Mobile Documents)(\/|$))[^/]+)(\/|$)/;

/** Whether a scan passes over a path below its root. A root may also lie inside such a folder: then it is scanned. */
export const isPassedOverOnMac = (anyPath: string, root: string) =>
  OF_MAC_SYSTEM.test(anyPath) && !OF_MAC_SYSTEM.test(root);
