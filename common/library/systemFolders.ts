/** What Windows puts on every disk. Letter case differs from disk to disk. */
const SYSTEM_FOLDERS = ['$recycle.bin', 'system volume information'];

/** Whether a folder holds nothing of the user's but deleted files. */
export const isSystemFolder = (name: string) => SYSTEM_FOLDERS.includes(name.toLowerCase());

/** What the system and programs keep for themselves, on the disk that a computer starts from. */
const OF_PROGRAMS = [
  // On a Mac: the system with a second path to all files, and programs' files. iCloud Drive and other services keep the
  // user's files among these.
  /^\/(System|Users\/(?!Shared\/)[^/]+\/Library\/(?!(CloudStorage|Mobile Documents)(\/|$))[^/]+)(\/|$)/,
  /^[a-z]:\\Users\\[^\\]+\\AppData(\\|$)/i,
];

/** Whether a scan passes over a path below its root. A root may also lie inside such a folder: then it is scanned. */
export const isKeptByPrograms = (anyPath: string, root: string) =>
  OF_PROGRAMS.some((folder) => folder.test(anyPath) && !folder.test(root));
