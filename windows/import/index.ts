/** The dialogs that bring new stills into the library: from a card, or from the folder that is organized. */
export { ImportDialogs } from './ImportDialogs.tsx';
export { openImport, openOrganizeRun } from './openDialog.ts';
