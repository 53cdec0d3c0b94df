/**
 * The dialogs that bring new stills into the library: from a card, or from the folder that is organized. The main
 * process plans a run and then carries it out. People wipe their card afterwards, so the report must name every file
 * that was left out.
 */
export { ImportDialogs } from './ImportDialogs.tsx';
export { openImport, openOrganizeRun } from './openDialog.ts';
