/** Carries large buffers between the main process and a window, in both directions, outside of messages. */
export { answerPixelRequest, namesForeignTicket } from './pixelRequest.ts';
export { offerPixels, registerPixelTransferIPC, takePixels, ticketed } from './tickets.ts';
