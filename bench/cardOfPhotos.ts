// A card with 2,000 stills, made from the samples of real cameras, and its import.
import { execFileSync } from 'node:child_process';
import { copyFileSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout as wait } from 'node:timers/promises';
import { once } from 'es-toolkit';
import { DEFAULT_ORGANIZE_EXTENSIONS } from '../common/organize/organizeSettings.ts';
import { sampleMedia } from '../common/testing/sampleMedia.ts';
import { addRoot } from '../main/folders/index.ts';
import { applyImport, previewImport } from '../main/organize/cardImport.ts';
import { closeLibrary, openLibrary } from '../main/store/index.ts';
import { setUserDataFolder } from '../main/userDataFolder.ts';
import { type Figures, secondsOf } from './figure.ts';

/**
 * The number of files on the card, and also the number that the import must report as applied.
 */
const FILES = 2000;

/** Measured once for all figures. */
const timeCardImport = once(async () => {
  // Card, library, user data and the reference copy all lie in this folder, so that one removal
  // clears them.
  const folder = mkdtempSync(path.join(tmpdir(), 'kivoma-bench-'));
  try {
    return await importCardIn(folder);
  } finally {
    // The library lies in the folder, so it is closed before the folder goes, also when the import
    // has failed.
    closeLibrary();
    rmSync(folder, { recursive: true });
  }
});

async function importCardIn(folder: string) {
  const sourceFolder = path.join(folder, 'card');
  const destFolder = path.join(folder, 'library');
  const options = { sourceFolder, destFolder, extensions: DEFAULT_ORGANIZE_EXTENSIONS };
  mkdirSync(destFolder);
  // Comes before `openLibrary`, so that the library opens with the temporary user-data folder in
  // force.
  setUserDataFolder(path.join(folder, 'user-data'));
  openLibrary();
  await addRoot(destFolder);
  // This plan serves only to list the stills that the import itself recognises among the samples.
  const { items: samples } = await previewImport({ ...options, sourceFolder: sampleMedia() });
  fillCard(
    sourceFolder,
    samples.map(({ sourcePath }) => sourcePath),
  );
  const run = (script: string) => execFileSync('sh', ['-c', script], { cwd: folder });
  // Flushes the new card first, as the `sync` in the reference would otherwise pay for writing it.
  run('sync');
  const reference = await secondsOf(() => run('cp -R card copy && sync && sha256sum copy/* > sums'));
  run('rm -r copy && sync');

  const delay = monitorEventLoopDelay({ resolution: 1 });
  // Enabled only now: the commands above block the main loop, and would count as a hold.
  delay.enable();
  const readBefore = bytesRead();
  // The promise is kept, so that one plan can be both timed and read for its items.
  const planning = previewImport(options);
  const plan = await secondsOf(() => planning);
  // Counts whatever the process reads meanwhile, not the card alone, and is NaN on other systems
  // than Linux.
  const readPerFile = (bytesRead() - readBefore) / FILES;
  const applying = applyImport((await planning).items);
  const apply = await secondsOf(() => applying);
  // An import that skips files would look fast, so it fails the run.
  if ((await applying).appliedCount !== FILES) throw new Error('Not all files were imported');

  // All files have been imported, so a new plan has to compare them, and reads the whole card.
  const preview = new AbortController();
  const stopped = previewImport(options, preview.signal);
  // `plan` is in seconds and `wait` takes milliseconds: if the new card took 2 s to plan, the
  // abort comes after 3 s.
  await wait(plan * 1500);
  preview.abort();
  const stop = await secondsOf(() => stopped);
  delay.disable();
  // The delay is recorded in nanoseconds: 50,000,000 become 0.05 s, the limit of `importHold`.
  return { plan, readPerFile, apply, reference, stop, held: delay.max / 1e9 };
}

function fillCard(card: string, samples: readonly string[]): void {
  // With no samples, the remainder below would be NaN and there would be no path to copy.
  if (samples.length === 0) throw new Error(`There are no stills in ${sampleMedia()}`);
  mkdirSync(card);
  // The samples take turns: with seven of them, file 7 is sample 0 again. The names run from
  // DSC_1000 to DSC_2999, so no copy overwrites another.
  for (let number = 0; number < FILES; number++) {
    const sample = samples[number % samples.length] ?? '';
    copyFileSync(sample, path.join(card, `DSC_${1000 + number}${path.extname(sample)}`));
  }
}

/** What this process has read so far. Only Linux tells. */
const bytesRead = () =>
  process.platform === 'linux'
    ? Number(/rchar: (\d+)/.exec(readFileSync('/proc/self/io', 'utf8'))?.[1])
    : Number.NaN;

export const figures = {
  importPlan: {
    name: 'Plan the import of a new card of 2,000 stills',
    atMost: 3,
    async measure() {
      const { plan, readPerFile } = await timeCardImport();
      console.log(`(the plan reads ${Math.round(readPerFile / 1024)} KiB of a file on average)`);
      return { value: plan };
    },
  },
  importPlanStop: {
    name: 'Stop the plan of a known card for a new one',
    atMost: 0.1,
    async measure() {
      const { stop } = await timeCardImport();
      return { value: stop };
    },
  },
  importCard: {
    name: 'Import a card of 2,000 stills',
    against: 'cp, sync, sha256sum',
    atMost: 1.5,
    async measure() {
      const { apply, reference } = await timeCardImport();
      return { value: apply, reference: reference };
    },
  },
  importHold: {
    name: 'Hold the main loop while a card is imported',
    atMost: 0.05,
    // Covers the plan, the import and the stopped plan, but not the reference.
    async measure() {
      const { held } = await timeCardImport();
      return { value: held };
    },
  },
} satisfies Figures;
