/** The server through which phones on the network browse, mark, edit and export the library. */
export { withPhoneEditsToCome } from './editing/commits.ts';
export { forgetPhoneEdits, giveWayToDesk, noteStored } from './editing/jobs.ts';
export { isWorkerPage, type OpenWorkerWindow, saveWorkerEdits } from './editing/worker.ts';
export { tellPhonesOfQuestion } from './export.ts';
export { registerRemoteWebIPC } from './operations.ts';
export { stopRemoteWebServer } from './server.ts';
