/**
 * The column of folders on the left, which brings its own width. Its tree is made from the paths of the files that the
 * window knows, so a folder without pictures or clips shows only when it is a root. A folder inside a root can't become
 * a root itself.
 */
export { chooseFolders } from './addFolders.ts';
export { FolderPanel } from './FolderPanel.tsx';
