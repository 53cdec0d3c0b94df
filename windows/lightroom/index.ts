/**
 * What the user sees of the upload to Lightroom. Files are sent as they are on disk, without their edits. The main
 * process keeps the queue. What is left in it is sent when Lightroom can be reached again, or at the next start.
 */
export { LightroomSettings } from './LightroomSettings.tsx';
export { resumeUploads } from './resumeUploads.ts';
export { sendToLightroom } from './sendToLightroom.ts';
