import type { RatingFilter } from '../../state/index.ts';

/** How stars are compared, in the order in which one leads to the next. */
const RATING_MODES = [
  { mode: 'gte', symbol: '≥' },
  { mode: 'lte', symbol: '≤' },
  { mode: 'exact', symbol: '=' },
] as const satisfies readonly { mode: RatingFilter['mode']; symbol: string }[];

/** The comparison that is shown: the first one without a filter, and for a saved one that isn't offered here. */
export function ratingModeOf(filter: RatingFilter | null) {
  return RATING_MODES.find(({ mode }) => mode === filter?.mode) ?? RATING_MODES[0];
}

/** Without a filter this leads to the files without stars. */
export function withNextMode(filter: RatingFilter | null): RatingFilter {
  if (!filter) return { mode: 'exact', value: 0 };
  const index = RATING_MODES.findIndex(({ mode }) => mode === filter.mode);
  const next = RATING_MODES[index + 1] ?? RATING_MODES[0];
  return { mode: next.mode, value: filter.value };
}

/** The same stars once more take the filter away. */
export function withStars(filter: RatingFilter | null, stars: number): RatingFilter | null {
  return filter?.value === stars ? null : { mode: ratingModeOf(filter).mode, value: stars };
}
