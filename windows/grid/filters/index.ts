/** The bar between toolbar and photographs: what is shown of the library, in which order and how large. */
export { FilterBar } from './FilterBar.tsx';
export { filterCommands } from './filterCommands.ts';
