// The frames that a clip's card shows while the mouse moves over it.

import { mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import path from 'node:path';
import type { ScrubGeneratedEvent, ScrubTarget } from '../../bridge/contract/thumbnails.ts';
import { type Page, sendTo } from '../../bridge/main/index.ts';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import { SingleFlight } from '../../common/base/singleFlight.ts';
import { replaceFile } from '../files/index.ts';
import { copyScrubToICloud } from '../icloud/index.ts';
import { probeFile } from '../metadata/index.ts';
import {
  computeFileHash,
  getCachedEntryReadOnly,
  getThumbnailDir,
  isLibraryPath,
  setScrubReady,
} from '../store/index.ts';
import { askDisk, isOnlyInCloud } from '../volumes/index.ts';
import { dataUrlOf } from './dataUrl.ts';
import { unfinishedFolder } from './unfinished.ts';
import { videoFrame } from './videoFrames.ts';

const FRAMES = 10;
const LONG_EDGE = 320;

interface Strip {
  status: ScrubGeneratedEvent['status'];
  /** Holds the frames; null when there are none. */
  folder: string | null;
  /** Whether there was nothing to look for and nothing to make. */
  isSkipped: boolean;
}

const inFlight = new SingleFlight<boolean>();

/** Null when the clip has no strip and none can be made. */
export async function getScrubStrip(page: Page, target: ScrubTarget) {
  const strip = await ensureStrip(target);
  if (!strip.folder) return null;
  const frames = await Promise.all((await framesIn(strip.folder)).map((frame) => readFile(frame)));
  sendTo(page, 'onScrubGenerated', reportOf(target, strip));
  return { frames: frames.map(dataUrlOf), frameCount: frames.length };
}

/** Makes the strips that are missing, one after another. Stops when the page has gone. */
export async function batchGenerateScrub(page: Page, targets: readonly ScrubTarget[]): Promise<void> {
  for (const [index, target] of targets.entries()) {
    if (page.isDestroyed()) return;
    const strip = await ensureStrip(target, false);
    sendTo(page, 'onScrubGenerated', reportOf(target, strip));
    if (strip.isSkipped) continue;
    sendTo(page, 'onScrubBatchProgress', { completed: index + 1, total: targets.length });
  }
  sendTo(page, 'onScrubBatchComplete');
}

function reportOf({ filePath, ownerFilePath }: ScrubTarget, { status, folder }: Strip): ScrubGeneratedEvent {
  const success = folder !== null;
  return { filePath: ownerFilePath ?? filePath, success, status, scrubSourcePath: success ? filePath : null };
}

/** A strip that can't be written, as on a full disk, is missing. Without `mayFetch`, so is that of a clip in the cloud. */
function ensureStrip(target: ScrubTarget, mayFetch = true): Promise<Strip> {
  return findOrMakeStrip(target, mayFetch).catch((error) => {
    console.warn(`[scrub] ${target.filePath}:`, error);
    return { status: 'missing', folder: null, isSkipped: false };
  });
}

async function findOrMakeStrip(
  { filePath, durationSeconds }: ScrubTarget,
  mayFetch: boolean,
): Promise<Strip> {
  if (!/\.(mp4|mov)$/i.test(filePath) || !(durationSeconds > 0))
    return { status: 'notApplicable', folder: null, isSkipped: true };

  const file = isLibraryPath(filePath)
    ? await askDisk(filePath, () => stat(filePath)).catch(() => null)
    : null;
  // The strip of a clip on an absent disk is found by the version that was seen last.
  const hash = file
    ? computeFileHash(filePath, file.size, file.mtimeMs)
    : getCachedEntryReadOnly(filePath)?.hash;
  const folder = path.join(getThumbnailDir(), `${hash}_scrub`);
  const isCached = (await framesIn(folder)).length > 0;
  const isAway = !file || (!mayFetch && isOnlyInCloud(file));
  if (isAway && !isCached) return { status: 'missing', folder: null, isSkipped: true };

  const isReady =
    isCached || (await inFlight.run(folder, () => makeStrip(filePath, durationSeconds, folder)));
  if (!isReady) return { status: 'missing', folder: null, isSkipped: false };
  setScrubReady(filePath);
  return { status: 'ready', folder, isSkipped: false };
}

async function framesIn(folder: string): Promise<string[]> {
  const names = await readdir(folder).catch(() => []);
  return names
    .filter((name) => /^\d\d\.jpg$/.test(name))
    .sort()
    .map((name) => path.join(folder, name));
}

/** Answers whether there are frames. A clip whose end can't be read has fewer. */
async function makeStrip(filePath: string, durationSeconds: number, folder: string): Promise<boolean> {
  const found: (Buffer | undefined)[] = [];
  // The page may not know yet that the clip was rendered again, with another length.
  const probed = await probeFile(filePath).catch(() => null);
  const duration = Number(probed?.format?.duration) || durationSeconds;
  const times = Array.from({ length: FRAMES }, (_, index) => ((index + 0.5) / FRAMES) * duration);
  await forEachConcurrent(availableParallelism(), times, async (seconds, index) => {
    const frame = await videoFrame(filePath, seconds, LONG_EDGE);
    if (frame.ok) found[index] = frame.jpeg;
  });
  const frames = found.filter((frame) => frame !== undefined);
  if (frames.length === 0) {
    // A clip of a single frame has none but the first.
    const first = await videoFrame(filePath, 0, LONG_EDGE);
    if (!first.ok) {
      console.warn(`[scrub] ${filePath}: ${first.error}`);
      return false;
    }
    frames.push(first.jpeg);
  }
  await writeFrames(frames, folder);
  void copyScrubToICloud(path.basename(folder), filePath);
  return true;
}

/** Atomic: the folder appears only when it is complete. */
async function writeFrames(frames: readonly Buffer[], folder: string): Promise<void> {
  const unfinished = await mkdtemp(path.join(unfinishedFolder(), 'scrub_'));
  try {
    for (const [index, frame] of frames.entries())
      await writeFile(path.join(unfinished, `${String(index).padStart(2, '0')}.jpg`), frame);
    await rm(folder, { recursive: true, force: true });
    await replaceFile(unfinished, folder);
  } finally {
    await rm(unfinished, { recursive: true, force: true });
  }
}
