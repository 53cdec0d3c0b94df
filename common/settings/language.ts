/** The languages that the application speaks. */
export const LANGUAGES = ['ja', 'en', 'zh-Hans', 'zh-Hant', 'ko'] as const;
export type Language = (typeof LANGUAGES)[number];

/** What the user chooses: a language, or the one of their system. */
export const UI_LANGUAGE_PREFERENCES = ['system', ...LANGUAGES] as const;
export type UiLanguagePreference = (typeof UI_LANGUAGE_PREFERENCES)[number];

export function isUiLanguagePreference(value: unknown): value is UiLanguagePreference {
  return UI_LANGUAGE_PREFERENCES.some((preference) => preference === value);
}

/** The language of all texts: the user's choice, else the one nearest to the system's. */
export function resolveLanguage(preference: UiLanguagePreference, systemLocale: string): Language {
  if (preference !== 'system') return preference;
  const locale = systemLocale.trim().replaceAll('_', '-').toLowerCase();
  if (/^ja(-|$)/.test(locale)) return 'ja';
  if (/^ko(-|$)/.test(locale)) return 'ko';
  if (/^zh-(hant|tw|hk|mo)(-|$)/.test(locale)) return 'zh-Hant';
  if (/^zh(-|$)/.test(locale)) return 'zh-Hans';
  return 'en';
}
