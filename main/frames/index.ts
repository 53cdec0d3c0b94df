/** Takes stills from clips, with ffmpeg or through DaVinci Resolve, and hands clips to Resolve. */
export { registerFrameExtractIPC } from './operations.ts';
export { removeRenderedFrames } from './resolve/renderedTiffs.ts';
