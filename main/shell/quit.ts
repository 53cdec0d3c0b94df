// Quitting closes the windows first. Their pages save, and their user may call the quit off. Then it stops the services,
// and goes on.

import { app, type Event } from 'electron';
import { stopAIHelper } from '../ai/index.ts';
import { stopLoupedeckBridge } from '../controller/index.ts';
import { shutdownNikonWorker } from '../decoders/index.ts';
import { rootsRemoved } from '../folders/index.ts';
import { recordProcessMonitorEvent, stopProcessUsageWatch } from '../monitor/index.ts';
import { stopOrganizeAutoImport, stopTransfers } from '../organize/index.ts';
import { stopVideoServer } from '../player/index.ts';
import { stopRemoteWebServer } from '../remote/index.ts';
import { settleThreads } from '../volumes/index.ts';
import { mainWindow } from './ownWindow.ts';
import { closePreviewWindow } from './previewWindow/index.ts';
import { askAgain, closeAndWait, hurryClosing } from './saveBeforeClosing.ts';
import { type OptionalStep, runSteps } from './steps.ts';
import { saveLastSession } from './workspaces/index.ts';

/** A stop must be safe to call twice, and when nothing runs: closing the last window calls some of them too. */
const steps: OptionalStep[] = [
  // Comes first, since it also closes the hidden editor, which may still have to save what a phone has edited.
  ['stop the remote web server', stopRemoteWebServer, 'optional'],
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

/** Whether the application was opened again meanwhile. */
let isWantedAgain = false;

/** Answers false when no quit is under way. Otherwise the application starts anew once it has quit. */
export function startAgainAfterQuit(): boolean {
  isWantedAgain = quit !== 'not asked for';
  return isWantedAgain;
}

/**
 * Lets the application quit only after the steps above. If the user quits again meanwhile, the windows show once more
 * what they are waiting for.
 */
export function quitInOrder(request: Pick<Event, 'preventDefault'>): void {
  if (quit === 'ready') return;
  request.preventDefault();
  if (quit === 'under way') askAgain();
  else void runQuitSteps();
}

/** The same for the end of the system or of its user's session, which leaves no time for questions. */
export function quitWithSystem(request: Pick<Event, 'preventDefault'>): void {
  hurryClosing();
  quitInOrder(request);
  // So that it saves beside the main window, not after it.
  void closePreviewWindow();
}

async function runQuitSteps(): Promise<void> {
  quit = 'under way';
  saveLastSession();
  if (!(await closeWindows())) {
    quit = 'not asked for';
    isWantedAgain = false;
    return;
  }
  await runSteps('quit', steps);
  const areThreadsDone = await settleThreads();
  quit = 'ready';
  if (isWantedAgain) app.relaunch();
  // A process ends only when its threads have. The library is closed in the same moment, by a listener that came earlier.
  if (!areThreadsDone) process.once('exit', () => process.kill(process.pid, 'SIGKILL'));
  app.quit();
}

/** The main window takes the preview window along, unless it had to be destroyed. */
async function closeWindows(): Promise<boolean> {
  const main = mainWindow();
  return (!main || (await closeAndWait(main))) && closePreviewWindow();
}

function recordEnd(): void {
  stopProcessUsageWatch('main-process', process.pid, 'before-quit');
  recordProcessMonitorEvent('main-process', 'before-quit', { pid: process.pid });
}
