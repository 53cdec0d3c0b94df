/** The texts of the menu bar, of native dialogs and of other messages from the main process. */
export type { MainMessages } from './en.ts';
export { configureMainI18n, resolveMainLanguage } from './mainLanguage.ts';
export { getCurrentMainMessages, getMainMessages } from './mainMessages.ts';
export { getCurrentTroubleMessages } from './troubleMessages.ts';
