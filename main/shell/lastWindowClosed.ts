import { app } from 'electron';
import { stopAIHelper } from '../ai/index.ts';
import { shutdownNikonWorker } from '../decoders/index.ts';
import { stopVolumeWatcher } from '../folders/index.ts';
import { removeRenderedFrames } from '../frames/index.ts';
import { stopCloudKitHelper, stopPeriodicSync } from '../icloud/index.ts';
import { stopVideoServer } from '../player/index.ts';
import { type OptionalStep, runSteps } from './steps.ts';

/** A stop must be safe to call twice, and when nothing runs: quitting calls some of them too. */
const steps: OptionalStep[] = [
  ['stop the video player', stopVideoServer, 'background'],
  ['stop the AI helper', stopAIHelper, 'background'],
  ['stop the volume watcher', stopVolumeWatcher, 'background'],
  ['stop the iCloud sync', stopPeriodicSync, 'background'],
  ['stop the iCloud helper', stopCloudKitHelper, 'background'],
  ['stop the Nikon worker', shutdownNikonWorker, 'background'],
  ['remove frames that nobody saves any more', removeRenderedFrames, 'background'],
];

/** The user has closed the last window that they see. On macOS the application stays open without one. */
export async function onLastWindowClosed(platform: NodeJS.Platform): Promise<void> {
  await runSteps('last-window', steps);
  if (platform !== 'darwin') app.quit();
}
