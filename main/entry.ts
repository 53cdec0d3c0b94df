// Where the desktop shell begins. A packed application has only this one way in, and the video player, which needs a
// window, is a second process of the same program. Neither loads the other's code.
import { PLAYER_SWITCH } from '../helpers/videoPlayer/messages.ts';
import { startListingThread } from './store/files/listingThread.ts';
import { THREADS } from './threads.ts';

// The runtime reads this once, before the first work for a thread. Loading the main process can be that work.
process.env.UV_THREADPOOL_SIZE = String(THREADS);

const isPlayer = process.argv.includes(PLAYER_SWITCH);
if (!isPlayer) startListingThread();
await import(/* @vite-ignore */ new URL(isPlayer ? './videoPlayer.js' : './main.js', import.meta.url).href);
