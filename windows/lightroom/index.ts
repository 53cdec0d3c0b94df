/** What the user sees of the upload to Lightroom. */
export { LightroomSettings } from './LightroomSettings.tsx';
export { resumeUploads } from './resumeUploads.ts';
export { sendToLightroom } from './sendToLightroom.ts';
