// Quitting closes the windows first, which lets their pages save, then stops the services, and goes on.

import { app, BrowserWindow, type Event } from 'electron';
import { stopAIHelper } from '../ai/index.ts';
import { stopLoupedeckBridge } from '../controller/index.ts';
import { shutdownNikonWorker } from '../decoders/index.ts';
import { rootsRemoved } from '../folders/index.ts';
import { recordProcessMonitorEvent, stopProcessUsageWatch } from '../monitor/index.ts';
import { stopOrganizeAutoImport, stopTransfers } from '../organize/index.ts';
import { stopVideoServer } from '../player/index.ts';
import { stopRemoteWebServer } from '../remote/index.ts';
import { doThreadsWaitForDisks, settleThreads } from '../volumes/index.ts';
import { closeAndWait } from './saveBeforeClosing.ts';
import { runSteps, type Step } from './steps.ts';
import { saveLastSession } from './workspaces/index.ts';

/** A stop must be safe to call twice, and when nothing runs: closing the last window calls some of them too. */
const steps: Step[] = [
  ['store the windows as the last session', saveLastSession, 'optional'],
  // The server stops before the windows close: the hidden editor is one of them, and may have yet to save what a phone
  // has edited.
  ['stop the remote web server', stopRemoteWebServer, 'optional'],
  ['close the windows', closeWindows],
  ['record the end', recordEnd, 'optional'],
  ['stop the video player', stopVideoServer, 'background'],
  ['stop the AI helper', stopAIHelper, 'background'],
  ['stop the controller bridge', stopLoupedeckBridge, 'background'],
  ['stop the automatic import', stopOrganizeAutoImport, 'background'],
  ['stop copying and moving photos', stopTransfers, 'optional'],
  ['finish removing folders from the library', rootsRemoved, 'optional'],
  ['stop the Nikon worker', shutdownNikonWorker, 'background'],
];

let quit: 'not asked for' | 'under way' | 'ready' = 'not asked for';
let isClosingWindows = false;

export const isQuitting = () => quit !== 'not asked for';

/** Holds a quit until its steps are done, however often it is asked for meanwhile. */
export function quitInOrder(request: Pick<Event, 'preventDefault'>): void {
  if (quit === 'ready') return;
  request.preventDefault();
  if (quit === 'not asked for') void runQuitSteps();
  // A window that its user has reloaded after a crash knows nothing of the quit.
  else if (isClosingWindows) void closeWindows();
}

async function runQuitSteps(): Promise<void> {
  quit = 'under way';
  await runSteps('quit', steps);
  await settleThreads();
  quit = 'ready';
  // The library is closed in the same moment, by a listener that came earlier.
  process.once('exit', endDespiteThreads);
  app.quit();
}

/** A process ends only when its threads have, and one that waits for a disk may never do so. */
function endDespiteThreads(): void {
  if (doThreadsWaitForDisks()) process.kill(process.pid, 'SIGKILL');
}

async function closeWindows(): Promise<void> {
  isClosingWindows = true;
  await Promise.all(BrowserWindow.getAllWindows().map(closeAndWait));
  isClosingWindows = false;
}

function recordEnd(): void {
  stopProcessUsageWatch('main-process', process.pid, 'before-quit');
  recordProcessMonitorEvent('main-process', 'before-quit', { pid: process.pid });
}
