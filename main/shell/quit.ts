// Quitting closes the windows first, which lets their pages save, then stops the services, and goes on.
import { app, BrowserWindow, type Event } from 'electron';
import { recordProcessMonitorEvent, stopProcessUsageWatch } from '../monitor/index.ts';
import { closed } from './saveBeforeClosing.ts';
import { type Steps, toCome } from './steps.ts';
import { saveLastSession } from './workspaces/index.ts';

const steps: Steps = [
  ['store the windows as the last session', saveLastSession],
  ['close the windows', () => Promise.all(BrowserWindow.getAllWindows().map(closed))],
  ['record the end', recordEnd],
  ['stop the video player', toCome],
  ['stop the AI helper', toCome],
  ['stop the controller bridge', toCome],
  ['stop the remote web server', toCome],
  ['stop the automatic import', toCome],
  ['stop the Nikon worker', toCome],
];

let quit: 'not asked for' | 'under way' | 'ready' = 'not asked for';

export const isQuitting = () => quit !== 'not asked for';

/** Holds a quit until its steps are done, however often it is asked for meanwhile. */
export function quitInOrder(request: Event): void {
  if (quit === 'ready') return;
  request.preventDefault();
  if (quit === 'not asked for') void carryOut();
}

async function carryOut(): Promise<void> {
  quit = 'under way';
  for (const [what, run] of steps) {
    try {
      await run();
    } catch (error) {
      console.error(`[quit] could not ${what}:`, error);
    }
  }
  quit = 'ready';
  app.quit();
}

function recordEnd(): void {
  stopProcessUsageWatch('main-process', process.pid, 'before-quit');
  recordProcessMonitorEvent('main-process', 'before-quit', { pid: process.pid });
}
