/**
 * Hands media files to the pages that show and play them, and finds the proxies of RAW clips. Pages may read listed
 * files only: `findMediaFile` decides that. A file is open only while a piece of it is read, so that it can be moved
 * and its card ejected.
 */
export { filePathIn } from './mediaFile.ts';
export { answerMediaRequest } from './mediaRequest.ts';
export { findProxyVideo } from './proxyVideo.ts';
