import { attempt, isPlainObject } from 'es-toolkit';

export type JsonRecord = Record<string, unknown>;

/** Null for a line that is no JSON record, such as a library's own chatter. */
export function parseJsonLine(line: string): JsonRecord | null {
  const [, value] = attempt((): unknown => JSON.parse(line));
  return isPlainObject(value) ? value : null;
}

/** Helper programs end their output with their answer. */
export function lastJsonLine(output: Buffer): JsonRecord | null {
  return output.toString().split('\n').map(parseJsonLine).findLast(Boolean) ?? null;
}
