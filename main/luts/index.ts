/** The folders in which the user keeps LUTs. */
export { isDavinciLutPath } from './davinciFolders.ts';
export { getLutFolders } from './lutFolders.ts';
export { registerLutIPC } from './operations.ts';
