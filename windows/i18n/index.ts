/** The texts of the windows, in the user's language. */
export { I18nProvider, useDateLanguage, useI18n } from './I18nProvider.tsx';
export { loadTranslator } from './loadTranslator.ts';
export { plainReason } from './plainReason.ts';
export { rawFailureTexts } from './rawFailureTexts.ts';
export type { LabelKey, MessageKey, Translate } from './translator.ts';
