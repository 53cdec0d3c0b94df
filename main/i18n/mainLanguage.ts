import { type Language, resolveLanguage, type UiLanguagePreference } from '../../common/settings/language.ts';

let languagePreference = (): UiLanguagePreference => 'system';
let systemLocale = () => 'en';

/** Says where the user's choice and the system's locale are read. Both are asked again for every text. */
export function configureMainI18n(
  getLanguagePreference: () => UiLanguagePreference,
  getSystemLocale: () => string,
): void {
  languagePreference = getLanguagePreference;
  systemLocale = getSystemLocale;
}

/** Never fails: whoever says that the library can't be read, where the choice is stored, needs a language too. */
export function currentLanguage(): Language {
  const locale = systemLocale();
  try {
    return resolveLanguage(languagePreference(), locale);
  } catch {
    return resolveLanguage('system', locale);
  }
}
