import type { RatingFilter } from '../../state/index.ts';

/** How stars are compared. Each press of the button leads to the next way. */
const RATING_MODES = [
  { mode: 'gte', symbol: '≥' },
  { mode: 'lte', symbol: '≤' },
  { mode: 'exact', symbol: '=' },
] as const satisfies readonly { mode: RatingFilter['mode']; symbol: string }[];

/** The comparison to show. It is the first one without a filter, and for a saved filter that isn't offered here. */
export function ratingModeOf(filter: RatingFilter | null) {
  return RATING_MODES.find(({ mode }) => mode === filter?.mode) ?? RATING_MODES[0];
}

/** The filter after a press of the comparison's button. Without a filter, the press shows the files without stars. */
export function withNextMode(filter: RatingFilter | null): RatingFilter {
  if (!filter) return { mode: 'exact', value: 0 };
  const index = RATING_MODES.findIndex(({ mode }) => mode === filter.mode);
  const next = RATING_MODES[index + 1] ?? RATING_MODES[0];
  return { mode: next.mode, value: filter.value };
}

/** The filter after a press on a star. A second press on the same star removes the filter. */
export function withStars(filter: RatingFilter | null, stars: number): RatingFilter | null {
  return filter?.value === stars ? null : { mode: ratingModeOf(filter).mode, value: stars };
}
