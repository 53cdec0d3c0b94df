/**
 * The photographs: a card for each, with what matters about it and what can be done with it. Only the cards around the
 * view exist, and scrolling makes new ones all the time, so a card must be cheap to draw. `layout/` computes where
 * cards stand.
 */
export { FileGrid } from './FileGrid.tsx';
export { FilterBar, filterCommands } from './filters/index.ts';
export { resolveVisibleGridRow } from './resolveVisibleGridRow.ts';
export { openStacksAroundSelection } from './useVisibleSelection.ts';
