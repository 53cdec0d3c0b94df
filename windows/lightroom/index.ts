/** What the user sees of the upload to Lightroom. */
export { LightroomSettings } from './LightroomSettings.tsx';
export { sendToLightroom } from './sendToLightroom.ts';
export { loadLightroomStatus } from './status.ts';
