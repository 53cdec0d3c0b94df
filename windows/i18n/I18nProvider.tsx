import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useLayoutEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react';
import { type Language, resolveLanguage, type UiLanguagePreference } from '../../common/settings/language.ts';
import { languageChoice } from './languageChoice.ts';
import { loadTranslator } from './loadTranslator.ts';
import type { Translate } from './translator.ts';

interface I18n {
  readonly language: Language;
  readonly preference: UiLanguagePreference;
  /** Applies at once; rejects when the choice could not be saved. */
  readonly setLanguage: (preference: UiLanguagePreference) => Promise<void>;
  /** The text of a key in the window's language. A new function whenever the language changes. */
  readonly t: Translate;
}

const I18nContext = createContext<I18n | undefined>(undefined);

export function useI18n(): I18n {
  const i18n = useContext(I18nContext);
  if (!i18n) throw new Error('useI18n must be used within an I18nProvider');
  return i18n;
}

/**
 * The `lang` of a field for dates or times. The browser reads it once, and from the field alone: make it the field's key,
 * too. Undefined where the system's own way of writing dates is right, which knows the region as well.
 */
export function useDateLanguage(): Language | undefined {
  const { language } = useI18n();
  return navigator.language.startsWith(language) ? undefined : language;
}

/** Gives a window its language. Nothing is drawn before the first texts are there, a few milliseconds. */
export function I18nProvider({ children }: { children: ReactNode }) {
  const { preference, setLanguage } = useLanguageChoice();
  const systemLocale = useSyncExternalStore(onSystemLocaleChange, () => navigator.language);
  const loaded = useLoadedLanguage(resolveLanguage(preference, systemLocale));
  const i18n = useMemo(
    () => loaded && { ...loaded, preference, setLanguage },
    [loaded, preference, setLanguage],
  );
  return i18n && <I18nContext value={i18n}>{children}</I18nContext>;
}

function useLanguageChoice() {
  const [preference, setPreference] = useState<UiLanguagePreference>('system');
  const [{ subscribe, choose }] = useState(() => languageChoice(window.vexaAPI, setPreference));
  useEffect(subscribe, [subscribe]);
  return { preference, setLanguage: choose };
}

function onSystemLocaleChange(callback: () => void): () => void {
  window.addEventListener('languagechange', callback);
  return () => window.removeEventListener('languagechange', callback);
}

/** The wanted language as soon as its texts are there; until then the one shown before. */
function useLoadedLanguage(wanted: Language) {
  const [loaded, setLoaded] = useState<Pick<I18n, 'language' | 't'>>();

  useEffect(() => {
    let isStillWanted = true;
    void loadTranslator(wanted).then((t) => {
      if (isStillWanted) setLoaded({ language: wanted, t });
    });
    return () => {
      isStillWanted = false;
    };
  }, [wanted]);

  useLayoutEffect(() => {
    if (loaded) document.documentElement.lang = loaded.language;
  }, [loaded]);

  return loaded;
}
