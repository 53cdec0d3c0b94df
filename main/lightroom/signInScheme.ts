// A sign-in comes back from the browser through an address whose scheme belongs to our application.
import { hash } from 'node:crypto';

export const ADOBE_OAUTH_URL_PREFIX = 'adobe+';
/** electron-builder.yml declares it too. */
export const LEGACY_CUSTOM_PROTOCOL = `${ADOBE_OAUTH_URL_PREFIX}6d90065f4a27c9113eace69f8c0563fe0fba0ec9`;

export const signInSchemeOf = (apiKey: string) => ADOBE_OAUTH_URL_PREFIX + hash('sha1', apiKey);
