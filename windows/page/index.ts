/** What every window's page has: language, appearance, dialogs, toasts, and a message when it breaks. */
export { openPage } from './openPage.tsx';
