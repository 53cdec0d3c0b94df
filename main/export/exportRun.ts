// A run is a series of saves that belong together, such as the export queue's: it has its own answer to "File Exists",
// and gives no name out twice.
import path from 'node:path';
import { LruCache } from '../../common/base/lruCache.ts';
import { foldName } from '../../common/base/paths.ts';
import { exists, isSameFile } from '../files/index.ts';

export interface ExportRun {
  overwritePolicy: 'ask' | 'replaceAll' | 'skipAll';
  /** The paths that the run has used, as a disk may compare them. */
  readonly usedPaths: Set<string>;
}

/** Nobody says when a run has ended. Far fewer than this go on at a time. */
const MAX_RUNS = 16;
const runs = new LruCache<ExportRun>(() => MAX_RUNS);
let lastRunId = 0;

/**
 * Which file each export was made from, since the application started. Two cameras name their photos alike, and whoever
 * lets a later run replace the exports of one must not lose those of the other.
 */
const originals = new Map<string, string>();

export const beginRun = () => ++lastRunId;

export function runOf(runId: number): ExportRun {
  const run = runs.get(String(runId)) ?? { overwritePolicy: 'ask', usedPaths: new Set<string>() };
  runs.set(String(runId), run);
  return run;
}

/**
 * The wanted path, or the first with "_2", "_3" and so on that this run has not used and that is neither the original
 * itself nor another photo's export. A RAW file and its JPEG want the same name, and a JPEG that keeps its name wants
 * its own.
 */
export async function claimPath(run: ExportRun, wanted: string, originalPath = ''): Promise<string> {
  const { dir, name, ext } = path.parse(wanted);
  for (let number = 1; ; number++) {
    const candidate = path.join(dir, number === 1 ? `${name}${ext}` : `${name}_${number}${ext}`);
    if (run.usedPaths.has(foldName(candidate))) continue;
    run.usedPaths.add(foldName(candidate));
    if (await isSameFile(candidate, originalPath)) continue;
    if (!(await isExportOfAnother(candidate, originalPath))) return candidate;
    releasePath(run, candidate);
  }
}

async function isExportOfAnother(candidate: string, originalPath: string): Promise<boolean> {
  const madeFrom = originals.get(foldName(candidate));
  if (!madeFrom || !originalPath || madeFrom === originalPath) return false;
  return exists(candidate);
}

export function rememberOriginal(exported: string, originalPath = ''): void {
  originals.set(foldName(exported), originalPath);
}

/** For a path that was claimed and neither written nor skipped. */
export function releasePath(run: ExportRun, claimed: string): void {
  run.usedPaths.delete(foldName(claimed));
}
