/**
 * What browsers and systems do in their own ways. Buffers that are too large for a message, such as a developed RAW
 * file, are sent and received with `pixelTransfer.ts`.
 */
export { isAppleDesktop } from './isAppleDesktop.ts';
export { isRemoteEditWorkerWindow } from './isRemoteEditWorkerWindow.ts';
export { mediaUrl } from './mediaUrl.ts';
export { receivePixels, sendPixels, withPixels } from './pixelTransfer.ts';
export type { ReadBytes } from './readBytes.ts';
export { readImage, readSmoothCopy } from './readImage.ts';
export { readInThread } from './readInThread.ts';
