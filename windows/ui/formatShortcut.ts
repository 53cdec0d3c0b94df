const MAC_SYMBOLS: Record<string, string> = { Mod: '⌘', Ctrl: '⌃', Alt: '⌥', Shift: '⇧' };
const SYMBOLS: Record<string, string> = {
  Mod: 'Ctrl',
  ArrowLeft: '←',
  ArrowRight: '→',
  ArrowUp: '↑',
  ArrowDown: '↓',
  Enter: '↵',
  Escape: 'Esc',
};

/** The keys of a shortcut such as `Mod+Shift+B` as the platform's users know them: `⇧⌘B` or `Ctrl+Shift+B`. */
export function formatShortcut(shortcut: string, isMac = navigator.platform.startsWith('Mac')): string {
  const keys = shortcut.split('+');
  if (!isMac) return keys.map((key) => SYMBOLS[key] ?? key).join('+');
  const order = ['Ctrl', 'Alt', 'Shift', 'Mod'];
  return keys
    .toSorted((one, other) => rankIn(order, one) - rankIn(order, other))
    .map((key) => MAC_SYMBOLS[key] ?? SYMBOLS[key] ?? key)
    .join('');
}

const rankIn = (order: string[], key: string) => (order.includes(key) ? order.indexOf(key) : order.length);
