/**
 * The server through which phones on the network browse, mark, edit and export the library. Everybody on the network
 * can reach it, so `http/guards.ts` and `socket.ts` check each visitor by the same rules, and files are named by ids.
 * How phones' edits are drawn and stored is told in `editing/socketMessages.ts`.
 */
export { withPhoneEditsToCome } from './editing/commits.ts';
export { noteDeskEdit } from './editing/desktopEditors.ts';
export { noteStored } from './editing/jobs.ts';
export { withNewerSliders } from './editing/newerChanges.ts';
export { isWorkerPage, type OpenWorkerWindow, saveWorkerEdits } from './editing/worker.ts';
export { tellPhonesOfQuestion } from './export.ts';
export { registerRemoteWebIPC } from './operations.ts';
export { stopRemoteWebServer } from './server.ts';
