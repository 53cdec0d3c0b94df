/*
 * Removes a large root once and takes two figures from that run: how long the removal takes, and
 * how long the event loop was blocked at most. The second covers more time, since thumbnails may
 * still be deleted after removeRoot has answered.
 */
import { existsSync, writeFileSync } from 'node:fs';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout } from 'node:timers/promises';
import { removeRoot } from '../main/folders/index.ts';
import { getCachedEntryReadOnly, getFilePathsOfRoot } from '../main/store/index.ts';
import { type Figures, secondsOf } from './figure.ts';
import { withLargeRoot } from './largeRoot.ts';

interface RemovalTimes {
  removal: number;
  /** In seconds: the longest time for which the event loop was blocked, until the last thumbnail was deleted. */
  held: number;
}

/**
 * Holds the promise and not its result, so a figure that asks during the run joins it. A failed
 * run is kept as well and fails both figures.
 */
let times: Promise<RemovalTimes> | undefined;

/** Measured once for all figures. */
function timeRemoval(): Promise<RemovalTimes> {
  times ??= withLargeRoot(removeWithPictures);
  return times;
}

async function removeWithPictures(root: string): Promise<RemovalTimes> {
  // Looked up before the removal, which takes the records away.
  const lastFile = getFilePathsOfRoot(root).at(-1) ?? '';
  const lastPicture = getCachedEntryReadOnly(lastFile)?.thumbPath ?? '';
  // Puts a real file at the path of the last thumbnail, so that its disappearance can mark the end
  // of the deletions.
  writeFileSync(lastPicture, '');
  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  const removal = await secondsOf(() => removeRoot(root));
  // Waits with a timer, so that the loop stays free for the deletions and the monitor sees only
  // their holds.
  while (existsSync(lastPicture)) await setTimeout(10);
  delay.disable();
  return { removal, held: delay.max / 1e9 };
}

export const figures = {
  removeRoot: {
    name: 'Remove a root of 50,000 files',
    atMost: 3,
    async measure() {
      const { removal } = await timeRemoval();
      return { value: removal };
    },
  },
  removeRootHold: {
    name: 'Hold the main loop for that, and for their thumbnails',
    atMost: 0.1,
    async measure() {
      const { held } = await timeRemoval();
      return { value: held };
    },
  },
} satisfies Figures;
