/** Starts the video player, which is a process of its own, and passes on what the user does there. */
export { type PlayerHost, registerVideoPlayerIPC } from './playerOperations.ts';
export { isVideoPlayerActive, stopVideoServer } from './playerProcess.ts';
