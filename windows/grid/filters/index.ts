/**
 * The bar between toolbar and photographs: what is shown of the library, in which order and how large. It only sets
 * filters in the window's store; `state/list/` defines and applies them.
 */
export { FilterBar } from './FilterBar.tsx';
export { filterCommands } from './filterCommands.ts';
