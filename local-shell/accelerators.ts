import type { KeyPress } from './page/messages.ts';

const MODIFIERS = {
  control: /^(ctrl|control)$/,
  meta: /^(cmd|command|super|meta)$/,
  alt: /^(alt|option|altgr)$/,
  shift: /^shift$/,
};

/** Electron's names of keys that the pages call otherwise. */
const KEYS: Record<string, string> = {
  plus: '+',
  space: ' ',
  esc: 'escape',
  return: 'enter',
  up: 'arrowup',
  down: 'arrowdown',
  left: 'arrowleft',
  right: 'arrowright',
};

/** Whether a key that was pressed is the one that a menu item names, such as "CmdOrCtrl+Shift+S". */
export function isPressed(accelerator: string, press: KeyPress, platform = process.platform): boolean {
  const parts = accelerator
    .toLowerCase()
    .replace(/(cmd|command)orc(on)?tr(o)?l/g, platform === 'darwin' ? 'cmd' : 'ctrl')
    .split('+');
  const name = parts.pop() ?? '';
  const key = KEYS[name] ?? name;

  const modifiersMatch = Object.entries(MODIFIERS).every(
    ([modifier, names]) =>
      press[modifier as keyof typeof MODIFIERS] === parts.some((part) => names.test(part)),
  );
  // With Shift a key writes something else, but it stays the same key.
  const isKey =
    press.key.toLowerCase() === key || press.code.toLowerCase().replace(/^(key|digit)/, '') === key;
  return modifiersMatch && isKey;
}
