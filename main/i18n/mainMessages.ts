import type { Language } from '../../common/settings/language.ts';
import { en, type MainMessages } from './en.ts';
import { ja } from './ja.ts';
import { ko } from './ko.ts';
import { resolveMainLanguage } from './mainLanguage.ts';
import { zhHans } from './zhHans.ts';
import { zhHant } from './zhHant.ts';

const MAIN_MESSAGES: Record<Language, MainMessages> = {
  ja,
  en,
  'zh-Hans': zhHans,
  'zh-Hant': zhHant,
  ko,
};

export function getMainMessages(language: Language): MainMessages {
  return MAIN_MESSAGES[language];
}

/** Taken anew at the moment a text is needed, so that a change of language holds from the next text on. */
export function getCurrentMainMessages(): MainMessages {
  return getMainMessages(resolveMainLanguage());
}
