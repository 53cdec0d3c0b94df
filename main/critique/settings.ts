import {
  type BrimloreChange,
  type BrimloreSettings,
  type CritiqueLanguage,
  DEFAULT_BRIMLORE_URL,
} from '../../common/services/photoReview.ts';
import type { Secret } from '../../common/services/secret.ts';
import { getSetting, setSetting } from '../store/index.ts';

const LANGUAGE = 'critique_language';
const IS_ENABLED = 'brimlore_integration_enabled';
const ADDRESS = 'brimlore_url';

export function resolveCritiqueLanguage(locale: string): CritiqueLanguage {
  const stored = getSetting(LANGUAGE);
  if (stored === 'ja' || stored === 'en') return stored;
  return /^ja/i.test(locale) ? 'ja' : 'en';
}

export const setCritiqueLanguage = (language: string) =>
  setSetting(LANGUAGE, language === 'ja' ? 'ja' : 'en');

export const getBrimloreUrl = () => getSetting(ADDRESS) ?? DEFAULT_BRIMLORE_URL;

export async function getBrimloreSettings(token: Secret): Promise<BrimloreSettings> {
  return {
    enabled: getSetting(IS_ENABLED) === '1',
    url: getBrimloreUrl(),
    token: (await token.read()) ?? '',
  };
}

export async function setBrimloreSettings(token: Secret, settings: BrimloreChange): Promise<void> {
  setSetting(IS_ENABLED, settings.enabled ? '1' : '0');
  setSetting(ADDRESS, settings.url);
  if (settings.token !== undefined) await token.write(settings.token);
}
