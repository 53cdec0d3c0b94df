/** Sends stills to the user's Lightroom account. */
export { LIGHTROOM_SERVICE, type LightroomHost } from './host.ts';
export { registerLightroomIPC } from './operations.ts';
export { handleOAuthUrl } from './signIn.ts';
export { ADOBE_OAUTH_URL_PREFIX, LEGACY_CUSTOM_PROTOCOL } from './signInScheme.ts';
