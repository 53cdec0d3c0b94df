// A card with 10,000 pictures whose metadata is loaded for the first time.
import { copyFileSync, linkSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { addPage } from '../bridge/main/index.ts';
import { sampleMedia } from '../common/testing/sampleMedia.ts';
import { loadMetadataBatchFromMain, readStillMetadata } from '../main/metadata/index.ts';
import { closeLibrary, openLibrary, readDisplayMemoryBudgetProfile } from '../main/store/index.ts';
import { setUserDataFolder } from '../main/userDataFolder.ts';
import { type Figures, secondsOf } from './figure.ts';

const RUNS = 3;
/**
 * One real RAW file stands behind all 10,000 pictures.
 */
const sample = sampleMedia('raw/nikon-z8-lossless.nef');

interface BatchTimes {
  batch: number;
  /** How long it takes only to read the files from the disk. */
  reads: number;
  /** How long the event loop was held at most. */
  held: number;
}

/** The best of some runs, since other programs take their share of the machine. */
async function timeMetadataBatch(): Promise<BatchTimes> {
  const folder = mkdtempSync(path.join(tmpdir(), 'kivoma-bench-'));
  const photos = makePhotos(folder);
  addWindow();
  const runs: BatchTimes[] = [];
  for (let run = 0; run < RUNS; run++) {
    // Each run gets a library of its own. In that of the run before, the metadata would be known
    // already.
    setUserDataFolder(path.join(folder, `library ${run}`));
    openLibrary();
    // The delay is watched only after this, so that `held` covers the batch and not the plain
    // reading.
    const reads = await secondsOf(() => readAll(photos));
    const delay = monitorEventLoopDelay({ resolution: 1 });
    delay.enable();
    const batch = await secondsOf(() => loadMetadataBatchFromMain(photos));
    delay.disable();
    closeLibrary();
    // The monitor counts in nanoseconds, the other times are in seconds.
    runs.push({ batch, reads, held: delay.max / 1e9 });
  }
  rmSync(folder, { recursive: true });
  // Each time is minimized by itself, so the three may stem from different runs. With batches of
  // 5, 4 and 6 seconds and reads of 2, 3 and 3, the answer is 4 and 2.
  const best = (time: keyof BatchTimes) => Math.min(...runs.map((run) => run[time]));
  return { batch: best('batch'), reads: best('reads'), held: best('held') };
}

/** A window copies what it is sent. */
export const addWindow = () =>
  addPage({
    id: 1,
    kind: 'main',
    isDestroyed: () => false,
    // The copy is made during the call, so its cost falls on the event loop that is being watched.
    send: (_channel, event) => structuredClone(event),
  });

function makePhotos(folder: string): string[] {
  const first = path.join(folder, 'DSC_0000.NEF');
  copyFileSync(sample, first);
  const others = Array.from({ length: 9999 }, (_, index) => path.join(folder, `DSC_${index + 1}.NEF`));
  // Hard links give 10,000 paths while the disk holds the picture once. They need the same file
  // system, which the common folder ensures.
  for (const photo of others) linkSync(first, photo);
  return [first, ...others];
}

async function readAll(photos: string[]): Promise<void> {
  // All readers draw from this one iterator. Each takes the next photo when it is done with its
  // last, so none is read twice and no reader idles while photos wait.
  const waiting = photos.values();
  const readWaiting = async () => {
    for (const photo of waiting) await readStillMetadata(photo);
  };
  const { metadataBatchConcurrency } = readDisplayMemoryBudgetProfile();
  await Promise.all(Array.from({ length: metadataBatchConcurrency }, readWaiting));
}

export const figures = {
  metadataBatch: {
    name: 'Load the metadata of 10,000 RAW stills',
    against: 'reading the files',
    atMost: 2,
    // Both numbers come from the same call, so that they describe the same photos and the same
    // state of the machine.
    async measure() {
      const { batch, reads } = await timeMetadataBatch();
      return { value: batch, reference: reads };
    },
  },
  metadataHold: {
    name: 'Hold the main loop while 10,000 records load',
    atMost: 0.05,
    async measure() {
      const { held } = await timeMetadataBatch();
      return { value: held };
    },
  },
} satisfies Figures;
