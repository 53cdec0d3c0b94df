/** Corrected capture times, for clocks that were wrong. */
export { openTimeEdit } from './openTimeEdit.ts';
export { TimeEdit } from './TimeEdit.tsx';
