/**
 * Sends stills to the user's Lightroom account, untouched. Any step can be cut off, so `uploadQueue.ts` and `asset.ts`
 * note what is not finished, and the next run makes it up. Tokens, and the address that ends a sign-in, must never be
 * logged or reach a window.
 */
export { LIGHTROOM_SERVICE, type LightroomHost } from './host.ts';
export { registerLightroomIPC } from './operations.ts';
export { handleOAuthUrl } from './signIn.ts';
export { ADOBE_OAUTH_URL_PREFIX, LEGACY_CUSTOM_PROTOCOL } from './signInScheme.ts';
