/** What a keyboard event tells of the pressed key. */
export interface PressedKey {
  readonly key: string;
  readonly code: string;
  readonly altKey: boolean;
  readonly shiftKey: boolean;
}

/**
 * The names that a pressed key goes by, its own first: `Space`, letters in capitals, and all others as in
 * `KeyboardEvent.key`. Where the row of digits bears other characters, as on French keyboards, the digit is a second name.
 */
export function keyNames(press: PressedKey): string[] {
  const { code, altKey, shiftKey } = press;
  const name = ownName(press);
  const digit = !altKey && !shiftKey && /^Digit\d$/.test(code) ? code.slice('Digit'.length) : name;
  return digit === name ? [name] : [name, digit];
}

function ownName({ key, code, altKey }: PressedKey): string {
  if (key === ' ') return 'Space';
  if (key.length > 1) return key;
  // A key of a Korean, Russian or similar keyboard also bears a Latin letter, which names the key.
  const isForeign = key > '~' && !altKey && code.startsWith('Key');
  return isForeign ? code.slice('Key'.length) : key.toUpperCase();
}
