import { EventEmitter } from 'node:events';

/** Says nothing by itself: here a shutdown ends the application like any other program. */
export const powerMonitor = new EventEmitter();
