import { keyNames, type PressedKey } from '../../common/base/keyNames.ts';
import { COLOR_LABELS } from '../../common/library/colorLabels.ts';
import type { CustomTagSettings } from '../../common/library/customTags.ts';

/** "nothing" keeps a key from the browser, which would switch its tabs. */
export type MarkKey =
  | { kind: 'rating'; rating: number }
  | { kind: 'colorLabel'; colorId: number }
  | { kind: 'addTag'; tagId: string }
  | { kind: 'clearTags' }
  | { kind: 'nothing' };

type Keys = PressedKey & Pick<KeyboardEvent, 'ctrlKey' | 'metaKey'>;

export function markForKey(event: Keys, tagSettings: CustomTagSettings): MarkKey | undefined {
  const names = keyNames(event);
  const digit = names.find((name) => /^\d$/.test(name));
  if (digit !== undefined) return markForDigit(Number(digit), event, tagSettings);
  if (event.ctrlKey || event.metaKey) return undefined;
  const colorId = names.includes('Y') ? 0 : COLOR_LABELS.find(({ key }) => names.includes(key))?.id;
  return colorId === undefined ? undefined : { kind: 'colorLabel', colorId };
}

/** Plain digits rate and those with Command or Control tag, unless the desktop's settings swap the two. */
function markForDigit(digit: number, event: Keys, settings: CustomTagSettings): MarkKey | undefined {
  const rating: MarkKey | undefined = digit <= 5 ? { kind: 'rating', rating: digit } : undefined;
  const isSwapped = settings.enabled && settings.numberShortcutSwapEnabled;
  if (!event.ctrlKey && !event.metaKey) return isSwapped && !event.shiftKey ? tagAt(digit, settings) : rating;
  if (event.shiftKey) return undefined;
  if (!settings.enabled) return { kind: 'nothing' };
  return isSwapped ? (rating ?? { kind: 'nothing' }) : tagAt(digit, settings);
}

function tagAt(digit: number, { tags }: CustomTagSettings): MarkKey {
  if (digit === 0) return { kind: 'clearTags' };
  const tag = tags[digit - 1];
  return tag ? { kind: 'addTag', tagId: tag.id } : { kind: 'nothing' };
}
