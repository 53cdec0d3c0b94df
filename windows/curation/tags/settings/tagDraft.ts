import {
  CUSTOM_TAG_COLORS,
  CUSTOM_TAG_MAX_COUNT,
  type CustomTag,
} from '../../../../common/library/customTags.ts';

type Tags = readonly CustomTag[];

/** A tag to begin with, at the end of the list. */
export function newTag(tags: Tags): CustomTag {
  return {
    id: `ct_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`,
    code: nextDefaultCode(tags),
    description: '',
    color: CUSTOM_TAG_COLORS[tags.length % CUSTOM_TAG_COLORS.length] ?? CUSTOM_TAG_COLORS[0],
    order: tags.length,
  };
}

/** The first of T01, T02 and so on that no tag has. */
function nextDefaultCode(tags: Tags): string {
  const used = new Set(tags.map(({ code }) => code));
  for (let number = 1; number <= CUSTOM_TAG_MAX_COUNT; number++) {
    const code = `T${String(number).padStart(2, '0')}`;
    if (!used.has(code)) return code;
  }
  return 'TAG';
}

/** The codes that several tags share. Tags without a code don't count. */
export function duplicateCodes(tags: Tags): ReadonlySet<string> {
  const codes = tags.map(({ code }) => code);
  return new Set(codes.filter((code, index) => code && codes.indexOf(code) !== index));
}

export const canBeSaved = (tags: Tags) => tags.every(({ code }) => code) && duplicateCodes(tags).size === 0;
