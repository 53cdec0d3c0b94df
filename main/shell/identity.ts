// The names under which the application is known to its user, to the system and on disk. All of them are
// stored or shown somewhere: a changed one would lose the user's library or a system's association.

export const APP_NAME = 'Kivo Mediascope';
export const APP_ID = 'com.kivo.reelscope';
/** Inside the platform's folder for application data. */
export const USER_DATA_FOLDER_NAME = 'kivo-reel-scope';

/** Serves our pages. */
export const PAGE_SCHEME = 'kivoma-app';
/** Serves the user's pictures and clips, and what was made from them. */
export const MEDIA_SCHEME = 'kivoma-video';
