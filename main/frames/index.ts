/**
 * Takes stills from clips, with ffmpeg or through DaVinci Resolve, and hands clips to Resolve. Resolve is asked by a
 * run of a Python script for each request. It renders TIFF files, which a window makes into stills.
 */
export { registerFrameExtractIPC } from './operations.ts';
export { removeRenderedFrames } from './resolve/renderedTiffs.ts';
