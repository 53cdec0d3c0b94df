import type { ValueCount } from '../../../state/index.ts';

/** A chosen value that isn't offered, since no file has it, comes first: so it can be taken back. */
export function withChosen(offered: readonly ValueCount[], chosen: readonly string[]): ValueCount[] {
  const missing = chosen.filter((value) => !offered.some((option) => option.value === value));
  return [...missing.map((value) => ({ value, count: 0 })), ...offered];
}
