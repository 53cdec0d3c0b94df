import { app } from 'electron';
import { stopVolumeWatcher } from '../folders/index.ts';
import { type Steps, toCome } from './steps.ts';

const steps: Steps = [
  ['stop the video player', toCome],
  ['stop the AI helper', toCome],
  ['stop the volume watcher', stopVolumeWatcher],
  ['stop the iCloud sync', toCome],
  ['stop the iCloud helper', toCome],
  ['stop the Nikon worker', toCome],
];

/** The user has closed the last window that they see. On macOS the application stays open without one. */
export function goOnWithoutWindows(platform: NodeJS.Platform): void {
  for (const [, run] of steps) run();
  if (platform !== 'darwin') app.quit();
}
