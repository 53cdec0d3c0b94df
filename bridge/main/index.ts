/**
 * The main process's end of the bridge: it answers the windows' operations and pushes events to them. Only our own
 * pages get an answer. `openChannels` checks that for every message, so nothing else may open a channel.
 */
export { type Channels, checkEveryOperationIsAnswered, handle, listen, openChannels } from './operations.ts';
export { addPage, livePages, mainPage, type Page, type PageKind, removePage } from './pages.ts';
export { broadcastAll, broadcastExceptSender, sendTo, sendToMainWindow } from './push.ts';
