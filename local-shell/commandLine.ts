import type { CommandLine } from 'electron';

export type Switch = readonly [name: string, value: string];

/** Several of these add up, where any other switch replaces the one before. */
const LISTS = new Set([
  'enable-features',
  'disable-features',
  'enable-blink-features',
  'disable-blink-features',
]);

function add(switches: Map<string, string>, [name, value]: Switch): void {
  const before = LISTS.has(name) ? switches.get(name) : undefined;
  switches.set(name, before ? `${before},${value}` : value);
}

/** All that the application can ask for: what follows it on the command line, and what it adds itself. */
const given = new Map<string, string>();
/** The switches that the application has added, in this order. */
export const added: Switch[] = [];
for (const argument of process.argv.slice(1)) {
  const [, name, value = ''] = /^--([^=]+)=?(.*)$/s.exec(argument) ?? [];
  if (name) add(given, [name, value]);
}

export const commandLine: Pick<
  CommandLine,
  'appendSwitch' | 'hasSwitch' | 'getSwitchValue' | 'removeSwitch'
> = {
  appendSwitch(name, value = '') {
    added.push([name, value]);
    add(given, [name, value]);
  },
  hasSwitch: (name) => given.has(name),
  getSwitchValue: (name) => given.get(name) ?? '',
  removeSwitch: (name) => void given.delete(name),
};

/** These mean something else to the browser, which has a profile of its own. */
const NOT_FOR_THE_BROWSER = new Set(['user-data-dir', 'remote-debugging-pipe', 'lang']);

/** The switches that the browser always gets, those of the application, and those that it is expected to add. */
export function switchesForBrowser(usual: readonly Switch[], expected: readonly Switch[] = []): Switch[] {
  const all = new Map<string, string>();
  for (const one of [...usual, ...given, ...expected]) if (!NOT_FOR_THE_BROWSER.has(one[0])) add(all, one);
  return [...all];
}
