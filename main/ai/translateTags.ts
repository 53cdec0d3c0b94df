import { messageOf } from '../../common/base/errors.ts';
import { asObject } from '../../common/base/json.ts';
import { getTagTranslations, getUntranslatedTags, upsertTagTranslations } from '../store/index.ts';
import { sendAICommand } from './aiBridge.ts';

const TRANSLATION_TIMEOUT_MS = 90_000;

/**
 * Answers the Japanese text of every tag that has one. Tags whose translation fails are asked for again the next time.
 */
export async function translateTags(): Promise<Record<string, string>> {
  const keywords = getUntranslatedTags();
  if (keywords.length > 0)
    await sendAICommand('translate-keywords', { keywords }, TRANSLATION_TIMEOUT_MS)
      .then((answer) => upsertTagTranslations(textsOf(answer)))
      .catch((error) => console.warn(`[ai] Tags were not translated: ${messageOf(error)}`));
  return getTagTranslations();
}

function textsOf(answer: unknown): Record<string, string> {
  const entries = Object.entries(asObject(answer) ?? {});
  return Object.fromEntries(
    entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
  );
}
