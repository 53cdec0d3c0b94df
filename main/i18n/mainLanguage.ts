import { type Language, resolveLanguage, type UiLanguagePreference } from '../../common/settings/language.ts';

let languagePreferenceSource = (): UiLanguagePreference => 'system';
let systemLocaleSource = () => 'en';

/** Says where the user's choice and the system's locale are read. Both are asked again for every text. */
export function configureMainI18n(
  getLanguagePreference: () => UiLanguagePreference,
  getSystemLocale: () => string,
): void {
  languagePreferenceSource = getLanguagePreference;
  systemLocaleSource = getSystemLocale;
}

/** Never fails: the preference is stored in the library, and the error about an unreadable library needs a language too. */
export function resolveMainLanguage(): Language {
  const locale = systemLocaleSource();
  try {
    return resolveLanguage(languagePreferenceSource(), locale);
  } catch {
    return resolveLanguage('system', locale);
  }
}
