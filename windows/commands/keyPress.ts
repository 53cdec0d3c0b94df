import { keyNames, type PressedKey } from '../../common/base/keyNames.ts';
import type { CustomTagSettings } from '../../common/library/customTags.ts';
import type { Command } from './command.ts';

export type KeyPress = PressedKey & Pick<KeyboardEvent, 'ctrlKey' | 'metaKey'>;

/**
 * The names under which commands may list a key press, the most exact first. With `isModExact`, `Mod+Alt+C` doesn't
 * stand for `Mod+C`.
 */
export function keyNamesOf(press: KeyPress, isModExact = false): string[] {
  // macOS keeps Command and Control together for shortcuts of its own, such as full screen.
  if (press.metaKey && press.ctrlKey) return [];
  const mod = press.metaKey || press.ctrlKey ? 'Mod+' : '';
  return keyNames(press).flatMap((key) => {
    const exact = `${mod}${press.altKey ? 'Alt+' : ''}${press.shiftKey ? 'Shift+' : ''}${key}`;
    // A digit or a bare letter with an extra Alt or Shift is another character or a mistake, so it must match exactly.
    const isExactOnly = /^\d$/.test(key) || (mod ? isModExact : /^[A-Z]$/.test(key));
    return isExactOnly ? [exact] : [exact, mod + key];
  });
}

/** The keys of a command. Where the user has swapped the digits, a digit alone tags, and one with `Mod` rates. */
export function keysOf({ keys = [] }: Pick<Command, 'keys'>, settings: CustomTagSettings): readonly string[] {
  return settings.enabled && settings.numberShortcutSwapEnabled ? keys.map(withDigitSwapped) : keys;
}

function withDigitSwapped(key: string): string {
  if (/^\d$/.test(key)) return `Mod+${key}`;
  return /^Mod\+\d$/.test(key) ? key.slice('Mod+'.length) : key;
}
