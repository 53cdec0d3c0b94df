// Where the desktop shell begins. A packed application has only this one way in, and the video player, which needs a
// window, is a second process of the same program. Neither loads the other's code.
import { PLAYER_SWITCH } from '../helpers/videoPlayer/messages.ts';
import { THREADS } from './threads.ts';

// The runtime reads this once, before the first work for a thread. Loading the main process can be that work.
process.env.UV_THREADPOOL_SIZE = String(THREADS);

const program = process.argv.includes(PLAYER_SWITCH) ? './videoPlayer.js' : './main.js';
await import(/* @vite-ignore */ new URL(program, import.meta.url).href);
