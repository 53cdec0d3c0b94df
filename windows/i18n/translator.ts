import { isAppleDesktop } from '../platform/index.ts';
import { type English, en } from './en/index.ts';
import type { PlaceholdersIn } from './messageTypes.ts';

export type MessageKey = keyof English;

/** The keys whose texts need no values: what a table of labels may name. */
export type LabelKey = { [Key in MessageKey]: Needs<Key> extends never ? Key : never }[MessageKey];

type Needs<Key extends MessageKey> = PlaceholdersIn<English[Key]>;
type Value = string | number | boolean | null | undefined;
type ValuesFor<Key extends MessageKey> = [Needs<Key>] extends [never]
  ? []
  : [values: Readonly<Record<Needs<Key>, Value>>];

export type Translate = <Key extends MessageKey>(key: Key, ...values: ValuesFor<Key>) => string;

/** Finds the text of a key: in the given language, else in English, else the key itself. */
export function translatorFor(texts: Partial<Record<MessageKey, string>>): Translate {
  return (key, ...[values]) => interpolateMessage(withPlatformWords(texts[key] ?? en[key] ?? key), values);
}

/** Texts are written as for a Mac. Elsewhere its keys and the computer itself have other names. */
const withPlatformWords = (text: string) =>
  isAppleDesktop() ? text : text.replaceAll('Cmd+', 'Ctrl+').replace(/\bMac\b/g, 'PC');

/** Fills in the placeholders of a text. A placeholder without a value stays visible. */
export function interpolateMessage(text: string, values: Readonly<Record<string, Value>> = {}): string {
  return text.replace(/\{\{([^{}]+)\}\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name.trim()) ? String(values[name.trim()] ?? '') : placeholder,
  );
}
