/**
 * Corrected capture times, for clocks that were wrong. The library stores them, and the files keep their own. Several
 * files are shifted together, by the error that the user finds in one of them.
 */
export { openTimeEdit } from './openTimeEdit.ts';
export { TimeEdit } from './TimeEdit.tsx';
