/** The language of the user interface as Electron names it, such as "en-US", "ja" or "zh-TW". */
export function localeFrom(asked: string, environment: NodeJS.ProcessEnv): string {
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = environment;
  const found = asked || LANGUAGE?.split(':')[0] || LC_ALL || LC_MESSAGES || LANG || '';
  const [, language = 'en', region] = /^([a-z]{2,3})(?:[_-]([A-Z]{2}))?(?:[.@].*)?$/.exec(found) ?? [];
  if (language === 'en') return region && region !== 'US' ? 'en-GB' : 'en-US';
  if (language === 'zh') return region === 'TW' || region === 'HK' ? 'zh-TW' : 'zh-CN';
  if (language === 'pt') return region === 'PT' ? 'pt-PT' : 'pt-BR';
  return language;
}
