let folder: string | undefined;

/** Chosen once, before anything is read or written. Tests point it at a folder of their own. */
export function setUserDataFolder(path: string): void {
  folder = path;
}

/** The folder that holds everything of this user: the library database, its pictures, the logs. */
export function userDataFolder(): string {
  if (folder === undefined) throw new Error('The user-data folder is not chosen yet');
  return folder;
}
