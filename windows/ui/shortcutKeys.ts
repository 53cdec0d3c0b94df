const MAC_SIGNS: Record<string, string> = { Mod: '⌘', Ctrl: '⌃', Alt: '⌥', Shift: '⇧' };
const SIGNS: Record<string, string> = {
  Mod: 'Ctrl',
  ArrowLeft: '←',
  ArrowRight: '→',
  ArrowUp: '↑',
  ArrowDown: '↓',
  Enter: '↵',
  Escape: 'Esc',
};

/** The keys of a shortcut such as `Mod+Shift+B` as the platform's users know them: `⇧⌘B` or `Ctrl+Shift+B`. */
export function shortcutKeys(shortcut: string, isMac = navigator.platform.startsWith('Mac')): string {
  const keys = shortcut.split('+');
  if (!isMac) return keys.map((key) => SIGNS[key] ?? key).join('+');
  const order = ['Ctrl', 'Alt', 'Shift', 'Mod'];
  return keys
    .toSorted((one, other) => placeIn(order, one) - placeIn(order, other))
    .map((key) => MAC_SIGNS[key] ?? SIGNS[key] ?? key)
    .join('');
}

const placeIn = (order: string[], key: string) => (order.includes(key) ? order.indexOf(key) : order.length);
