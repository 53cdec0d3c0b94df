/** The column of folders on the left, which brings its own width. */
export { chooseFolders } from './addFolders.ts';
export { FolderPanel } from './FolderPanel.tsx';
