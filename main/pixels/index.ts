/**
 * Carries large buffers between the main process and a window, in both directions, outside of messages. A buffer waits
 * under a ticket, which is good once and for one window, and is dropped when nobody comes for it.
 */
export { answerPixelRequest, namesForeignTicket } from './pixelRequest.ts';
export { offerPixels, registerPixelTransferIPC, takePixels, ticketed } from './tickets.ts';
