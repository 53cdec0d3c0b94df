/**
 * What every window's page has: language, appearance, dialogs, toasts, and a message when it breaks. A window's
 * `main.tsx` gets all this from `openPage`. Only the player's page does without, since it can't reach the library.
 */
export { openPage } from './openPage.tsx';
