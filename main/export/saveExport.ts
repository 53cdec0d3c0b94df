// The one road by which an export of any format reaches the disk.
import path from 'node:path';
import type {
  ExportDestination,
  ExportFailed,
  ExportSaveResult,
  ExportSource,
} from '../../common/export/exportFile.ts';
import {
  assertDiskIsThere,
  exists,
  onItsDisk,
  openOutputFolder,
  withPartialFile,
  writeWhole,
} from '../files/index.ts';
import type { ExportHost } from './exportHost.ts';
import { claimPath, releasePath, runOf } from './exportRun.ts';
import { ensureExportOverwriteAllowed } from './overwritePolicy.ts';
import { removeTemporaryExport } from './photosApp.ts';

/** The whole content of a file, or why there is none. */
export type Encoded = { ok: true; data: Buffer } | ExportFailed;

interface Destination extends ExportDestination, ExportSource {
  overwriteConfirmed?: boolean;
}

/** Names of devices, characters with a meaning (a colon writes into another file's stream), and ends that are cut off. */
const FORBIDDEN_ON_WINDOWS = /^(con|prn|aux|nul|com[1-9]|lpt[1-9])(\.|$)|[<>:"|?*\p{Cc}]|[. ]$/iu;

/** Settles the name and the question of an existing file, and only then lets `encode` do its work. Never rejects. */
export async function saveExport(
  host: ExportHost,
  destination: Destination,
  encode: () => Promise<Encoded>,
): Promise<ExportSaveResult> {
  const { runId, savePath, overwriteConfirmed } = destination;
  host.keepExporting();
  const run = runOf(runId);

  async function saveAs(target: string): Promise<ExportSaveResult> {
    const folder = path.dirname(target);
    await openOutputFolder(folder);
    const decision = overwriteConfirmed
      ? 'replace'
      : await ensureExportOverwriteAllowed(host, run, target, destination);
    if (decision === 'cancel') return { ok: false, cancelled: true };
    if (decision === 'skip') return { ok: true, skipped: true };
    const encoded = await encode();
    if (!encoded.ok) return encoded;
    const mayReplace = decision === 'replace';
    await onItsDisk(folder, () =>
      withPartialFile(target, (partialPath) => writeWhole(target, encoded.data, { mayReplace, partialPath })),
    );
    return { ok: true, path: target, size: encoded.data.length };
  }

  const problem = problemWithPath(savePath, host.platform);
  if (problem) return { ok: false, error: problem };
  const target = await claimPath(run, savePath, destination);
  const result = await saveAs(target).catch(failureOf);
  if (!result.ok) {
    releasePath(run, target);
    await removeTemporaryExport(target);
  }
  return result;
}

/**
 * Whether a save would be skipped without a question. Then the item counts as skipped, and keeps its name taken. Fails when
 * the disk has gone, before the picture is developed for nothing.
 */
export async function skipsAlready(destination: ExportDestination): Promise<boolean> {
  const { runId, savePath } = destination;
  await assertDiskIsThere(path.dirname(savePath));
  const run = runOf(runId);
  if (run.overwritePolicy !== 'skipAll') return false;
  const target = await claimPath(run, savePath, destination);
  if (await exists(target)) return true;
  releasePath(run, target);
  return false;
}

export const failureOf = (error: unknown): ExportFailed => ({ ok: false, error: String(error) });

function problemWithPath(savePath: string, platform: NodeJS.Platform): string | null {
  if (!path.isAbsolute(savePath)) return `The path is not absolute: ${savePath}`;
  const name = path.basename(savePath);
  return platform === 'win32' && FORBIDDEN_ON_WINDOWS.test(name)
    ? `Windows does not allow the name "${name}"`
    : null;
}
