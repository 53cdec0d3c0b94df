// A folder with 100,000 empty files, as a photographer fills one in some years, and scans of it.
import { closeSync, lstatSync, mkdirSync, mkdtempSync, openSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { KIVOMA_MARKER_FILE_NAME } from '../main/folders/index.ts';
import { scanFolders, scanFoldersDeltaFromMain } from '../main/scan/scans.ts';
import { addPersistedFolder, closeLibrary, openLibrary } from '../main/store/index.ts';
import { setUserDataFolder } from '../main/userDataFolder.ts';
import { type Figures, secondsOf } from './figure.ts';

const RUNS = 5;

interface ScanTimes {
  full: number;
  delta: number;
  /** How long it takes only to ask the file system for name, size and time of each file. */
  look: number;
  /** How long the event loop was held at most. */
  held: number;
}

let times: Promise<ScanTimes> | undefined;

/** Measured once for all figures. */
function timeScans(): Promise<ScanTimes> {
  times ??= bestOfSomeRuns();
  return times;
}

/** Other programs take their share of the machine. */
async function bestOfSomeRuns(): Promise<ScanTimes> {
  const folder = mkdtempSync(path.join(tmpdir(), 'kivoma-bench-'));
  const photos = path.join(folder, 'photos');
  const folders = makePhotos(photos);
  const runs: ScanTimes[] = [];
  for (let run = 0; run < RUNS; run++) {
    // With the markers of the last run, these would not be new folders.
    for (const each of folders) rmSync(path.join(each, KIVOMA_MARKER_FILE_NAME), { force: true });
    setUserDataFolder(path.join(folder, `library ${run}`));
    openLibrary();
    addPersistedFolder(photos);
    const look = await secondsOf(() => lookAtAll(photos));
    const delay = monitorEventLoopDelay({ resolution: 1 });
    delay.enable();
    const full = await secondsOf(() => scanFolders([photos]));
    const delta = await secondsOf(() => scanFoldersDeltaFromMain([photos]));
    delay.disable();
    closeLibrary();
    runs.push({ full, delta, look, held: delay.max / 1e9 });
  }
  rmSync(folder, { recursive: true });
  const best = (time: keyof ScanTimes) => Math.min(...runs.map((run) => run[time]));
  return { full: best('full'), delta: best('delta'), look: best('look'), held: best('held') };
}

function lookAtAll(photos: string): void {
  for (const { parentPath, name } of readdirSync(photos, { recursive: true, withFileTypes: true }))
    lstatSync(path.join(parentPath, name));
}

function makePhotos(photos: string): string[] {
  const folders = makeDayFolders(photos);
  for (const folder of folders)
    for (let number = 0; number < PHOTOS_PER_DAY; number++)
      closeSync(openSync(path.join(folder, `DSC_${1000 + number}${number % 10 ? '.NEF' : '.MOV'}`), 'w'));
  return folders;
}

export const PHOTOS_PER_DAY = 250;

/** Makes a folder for each of 400 days. */
export function makeDayFolders(photos: string): string[] {
  return Array.from({ length: 400 }, (_, day) => {
    const date = new Date(Date.UTC(2019, 0, 1 + day)).toISOString();
    const folder = path.join(photos, date.slice(0, 4), `${date.slice(0, 10)} Coast and mountains`);
    mkdirSync(folder, { recursive: true });
    return folder;
  });
}

export const figures = {
  scanFull: {
    name: 'Scan 100,000 files for the first time',
    against: 'looking at each file',
    atMost: 2,
    async measure() {
      const { full, look } = await timeScans();
      return { value: full, reference: look };
    },
  },
  scanDelta: {
    name: 'Scan 100,000 files of which none has changed',
    against: 'looking at each file',
    atMost: 1,
    async measure() {
      const { delta, look } = await timeScans();
      return { value: delta, reference: look };
    },
  },
  scanHold: {
    name: 'Hold the main loop while 100,000 files are scanned',
    atMost: 0.05,
    async measure() {
      const { held } = await timeScans();
      return { value: held };
    },
  },
} satisfies Figures;
