import { uniq } from 'es-toolkit';
import { parseJson } from '../../../common/base/json.ts';
import { type CustomTagSettings, normalizeCustomTagSettings } from '../../../common/library/customTags.ts';
import { getSetting, setSetting } from '../settings.ts';

const CUSTOM_TAG_SETTINGS_KEY = 'customTagSettings';

export function getCustomTagSettings(): CustomTagSettings {
  return normalizeCustomTagSettings(parseJson(getSetting(CUSTOM_TAG_SETTINGS_KEY)));
}

/** Returns the settings as they were stored. */
export function setCustomTagSettings(value: unknown): CustomTagSettings {
  const settings = normalizeCustomTagSettings(value);
  setSetting(CUSTOM_TAG_SETTINGS_KEY, JSON.stringify(settings));
  return settings;
}

/** Answers those of the ids that name a tag of the current set, each once. */
export function normalizeTagIds(tagIds: string[]): string[] {
  const defined = new Set(getCustomTagSettings().tags.map((tag) => tag.id));
  return uniq(tagIds).filter((tagId) => defined.has(tagId));
}
