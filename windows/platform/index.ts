/** What browsers and systems do in their own ways. */
export { isAppleDesktop } from './isAppleDesktop.ts';
export { isRemoteEditWorkerWindow } from './isRemoteEditWorkerWindow.ts';
export { mediaUrl } from './mediaUrl.ts';
export { receivePixels, sendPixels, withPixels } from './pixelTransfer.ts';
export { readImage, readSmoothCopy } from './readImage.ts';
