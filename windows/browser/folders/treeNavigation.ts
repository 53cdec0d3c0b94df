import { foldForSearch } from '../../../common/base/foldForSearch.ts';

/** The index of the row that a key moves to, given the levels of all rows; -1 for other keys. */
export function indexAfterTreeKey(key: string, from: number, levels: readonly number[]): number {
  const level = levels[from] ?? 0;
  switch (key) {
    case 'ArrowDown':
      return Math.min(from + 1, levels.length - 1);
    case 'ArrowUp':
      return Math.max(from - 1, 0);
    case 'ArrowLeft': {
      const parent = levels.findLastIndex((other, index) => index < from && other < level);
      return parent < 0 ? from : parent;
    }
    case 'ArrowRight':
      return (levels[from + 1] ?? 0) > level ? from + 1 : from;
    case 'Home':
      return 0;
    case 'End':
      return levels.length - 1;
    default:
      return -1;
  }
}

/** The next row whose name begins with the typed text, wrapping around. A longer text may match the same row. */
export function indexOfTypedName(text: string, from: number, names: readonly string[]): number {
  const wanted = foldForSearch(text);
  const first = text.length > 1 ? from : from + 1;
  const order = names.map((_, step) => (first + step) % names.length);
  return order.find((index) => foldForSearch(names[index] ?? '').startsWith(wanted)) ?? from;
}
