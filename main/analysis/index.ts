/**
 * Looks into pictures for the editor: inpaints what the healing brush covers, and finds tilt and perspective. OpenCV
 * does this in the helper program `vision`, so that a crash or a long repair doesn't hold up the application.
 */
export { registerAnalysisIPC } from './operations.ts';
