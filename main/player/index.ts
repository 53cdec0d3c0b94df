/**
 * Starts the video player, which is a process of its own, and passes on what the user does there. The player may also
 * be another program that speaks the same lines, so what it prints is checked.
 */
export { type PlayerHost, registerVideoPlayerIPC } from './playerOperations.ts';
export { isVideoPlayerActive, stopVideoServer } from './playerProcess.ts';
