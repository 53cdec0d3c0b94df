/**
 * The texts of the menu bar, of native dialogs and of other messages from the main process. English decides which texts
 * there are: the type check fails while another language lacks one. Read a text only when it is shown, since the user
 * can change the language.
 */
export type { MainMessages } from './en.ts';
export { configureMainI18n, resolveMainLanguage } from './mainLanguage.ts';
export { getCurrentMainMessages, getMainMessages } from './mainMessages.ts';
export { getCurrentTroubleMessages } from './troubleMessages.ts';
