/** Hands media files to the pages that show and play them, and finds the proxies of RAW clips. */
export { filePathIn } from './mediaFile.ts';
export { answerMediaRequest } from './mediaRequest.ts';
export { findProxyVideo } from './proxyVideo.ts';
