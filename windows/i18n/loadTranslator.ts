import type { Language } from '../../common/settings/language.ts';
import { type Translate, translatorFor } from './translator.ts';

/** English comes with every page; of the others a page fetches only the one it shows. */
const loadTexts = {
  en: async () => ({}),
  ja: async () => (await import('./ja/index.ts')).ja,
  'zh-Hans': async () => (await import('./zhHans/index.ts')).zhHans,
  'zh-Hant': async () => (await import('./zhHant/index.ts')).zhHant,
  ko: async () => (await import('./ko/index.ts')).ko,
} satisfies Record<Language, () => Promise<object>>;

export async function loadTranslator(language: Language): Promise<Translate> {
  try {
    return translatorFor(await loadTexts[language]());
  } catch (error) {
    console.error(`[i18n] Could not load the texts in "${language}":`, error);
    return translatorFor({});
  }
}
