import { LANGUAGES, type Language } from '../../common/settings/language.ts';
import { rawFailure as en, type RawFailureTexts } from './en/rawFailure.ts';
import { rawFailure as ja } from './ja/rawFailure.ts';
import { rawFailure as ko } from './ko/rawFailure.ts';
import { rawFailure as zhHans } from './zhHans/rawFailure.ts';
import { rawFailure as zhHant } from './zhHant/rawFailure.ts';

const RAW_FAILURE_TEXTS: Record<Language, RawFailureTexts> = {
  ja,
  en,
  'zh-Hans': zhHans,
  'zh-Hant': zhHant,
  ko,
};

/** Why files could not be read, written or developed, in the language of the page. */
export function rawFailureTexts(pageLanguage = document.documentElement.lang): RawFailureTexts {
  return RAW_FAILURE_TEXTS[LANGUAGES.find((language) => language === pageLanguage) ?? 'en'];
}
