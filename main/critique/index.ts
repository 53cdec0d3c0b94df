/**
 * Has the local AI helper judge a photo, keeps its critique, and hands it on to the clipboard or a Brimlore server. The
 * helper names the files of its pictures; only those in the folder of critiques are read or deleted.
 */
export type { CritiqueHost } from './critiqueHost.ts';
export { registerPhotoReviewIPC } from './operations.ts';
