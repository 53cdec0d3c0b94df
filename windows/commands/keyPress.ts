import type { CustomTagSettings } from '../../common/library/customTags.ts';
import type { Command } from './command.ts';

export type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'altKey' | 'ctrlKey' | 'metaKey' | 'shiftKey'>;

/**
 * The names under which commands may list a key press, the most exact first. With `isModExact`, `Mod+Alt+C` doesn't
 * stand for `Mod+C`.
 */
export function keyNamesOf(press: KeyPress, isModExact = false): string[] {
  // Both together belong to macOS, for full screen and its like.
  if (press.metaKey && press.ctrlKey) return [];
  const key = keyName(press);
  const mod = press.metaKey || press.ctrlKey ? 'Mod+' : '';
  const exact = `${mod}${press.altKey ? 'Alt+' : ''}${press.shiftKey ? 'Shift+' : ''}${key}`;
  // A digit or a bare letter with an extra Alt or Shift is another character or a mistake, so it must match exactly.
  const isExactOnly = /^\d$/.test(key) || (mod ? isModExact : /^[A-Z]$/.test(key));
  return isExactOnly ? [exact] : [exact, mod + key];
}

function keyName({ key, code, altKey }: KeyPress): string {
  if (key === ' ') return 'Space';
  if (key.length > 1) return key;
  // Korean, Russian and others: the letter that the key bears beside their own.
  const isForeign = key > '~' && !altKey && code.startsWith('Key');
  return isForeign ? code.slice('Key'.length) : key.toUpperCase();
}

/** The keys of a command. Users may have the digits swapped: those alone tag then, and those with `Mod` rate. */
export function keysOf({ keys = [] }: Pick<Command, 'keys'>, settings: CustomTagSettings): readonly string[] {
  return settings.enabled && settings.numberShortcutSwapEnabled ? keys.map(withDigitSwapped) : keys;
}

function withDigitSwapped(key: string): string {
  if (/^\d$/.test(key)) return `Mod+${key}`;
  return /^Mod\+\d$/.test(key) ? key.slice('Mod+'.length) : key;
}
