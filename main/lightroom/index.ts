/** Sends stills to the user's Lightroom account. */
export { LIGHTROOM_SERVICE, type LightroomHost } from './host.ts';
export { registerLightroomIPC } from './operations.ts';
export { ADOBE_OAUTH_URL_PREFIX, handleOAuthUrl, LEGACY_CUSTOM_PROTOCOL } from './signIn.ts';
