/** Looks into pictures for the editor: inpaints what the healing brush covers, and finds tilt and perspective. */
export { registerAnalysisIPC } from './operations.ts';
