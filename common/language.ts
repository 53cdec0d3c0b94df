/** The languages that the application speaks. */
export const LANGUAGES = ['ja', 'en', 'zh-Hans', 'zh-Hant', 'ko'] as const;
export type Language = (typeof LANGUAGES)[number];

/** What the user chooses: a language, or the one of their system. */
export const UI_LANGUAGE_PREFERENCES = ['system', ...LANGUAGES] as const;
export type UiLanguagePreference = (typeof UI_LANGUAGE_PREFERENCES)[number];

export function isUiLanguagePreference(value: unknown): value is UiLanguagePreference {
  return UI_LANGUAGE_PREFERENCES.some((preference) => preference === value);
}
