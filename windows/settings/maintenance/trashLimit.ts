export const TRASH_LIMIT_GB = { min: 1, max: 10_000, default: 5 };

/** The whole number of gigabytes that a typed text stands for. */
export function limitOf(text: string): number {
  return Math.max(TRASH_LIMIT_GB.min, Math.trunc(Number(text)) || TRASH_LIMIT_GB.default);
}

export const isOutOfRange = (text: string) =>
  text !== '' && !(Number(text) >= TRASH_LIMIT_GB.min && Number(text) <= TRASH_LIMIT_GB.max);
