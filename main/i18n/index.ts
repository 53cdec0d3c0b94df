export type { MainMessages } from './en.ts';
export { configureMainI18n, resolveMainLanguage } from './mainLanguage.ts';
export { getCurrentMainMessages, getMainMessages } from './mainMessages.ts';
export { getCurrentTroubleMessages, getTroubleMessages } from './troubleMessages.ts';
