/**
 * The folders in which the user keeps LUTs. They are searched anew for each request, and the player searches them by
 * itself. DaVinci Resolve applies a LUT only from its own folders.
 */
export { isDavinciLutPath } from './davinciFolders.ts';
export { getLutFolders } from './lutFolders.ts';
export { registerLutIPC } from './operations.ts';
