/** What Windows puts on every disk. Letter case differs from disk to disk. */
const SYSTEM_FOLDERS = ['$recycle.bin', 'system volume information'];

/** Whether a folder holds nothing of the user's but deleted files. */
export const isSystemFolder = (name: string) => SYSTEM_FOLDERS.includes(name.toLowerCase());
