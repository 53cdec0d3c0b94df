/** The photographs: a card for each, with what matters about it and what can be done with it. */
export { FileGrid } from './FileGrid.tsx';
export { FilterBar, filterCommands } from './filters/index.ts';
export { resolveVisibleGridRow } from './resolveVisibleGridRow.ts';
