/**
 * What the user sees of the upload to Lightroom. Files are sent as they are on disk, without their edits. The main
 * process keeps the queue, and what one run of the application has left is sent by the next.
 */
export { LightroomSettings } from './LightroomSettings.tsx';
export { resumeUploads } from './resumeUploads.ts';
export { sendToLightroom } from './sendToLightroom.ts';
