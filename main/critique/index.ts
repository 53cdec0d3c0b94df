/** Has the local AI helper judge a photo, keeps its critique, and hands it on to the clipboard or a Brimlore server. */
export type { CritiqueHost } from './critiqueHost.ts';
export { registerPhotoReviewIPC } from './operations.ts';
