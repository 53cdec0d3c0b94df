export interface LutEntry {
  name: string;
  path: string;
  /** The group that menus show it in. */
  folder: string;
}

type LutGroup = readonly [label: string, luts: readonly LutEntry[]];

/** In the order in which each label first occurs. */
export const lutGroups = (luts: readonly LutEntry[]): LutGroup[] => [
  ...Map.groupBy(luts, ({ folder }) => folder),
];

/** The same, but labels that are whole numbers, such as years, come first and in ascending order. */
export function lutGroupsNumbersFirst(luts: readonly LutEntry[]): LutGroup[] {
  const rank = ([label]: LutGroup) => (/^(0|[1-9]\d*)$/.test(label) ? Number(label) : Number.MAX_VALUE);
  return lutGroups(luts).sort((one, other) => rank(one) - rank(other));
}
