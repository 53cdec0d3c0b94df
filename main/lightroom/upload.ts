/*
 * Uploads a list of files one after the other and sorts them into uploaded, skipped, failed and
 * waiting. uploadAssets first reads the size of each file, then asks for a destination with room
 * for their sum, and only then puts the files in the stored queue and lets sendInOrder send them.
 * Trouble with a single file becomes part of the result and does not reject the promise. A file
 * leaves the queue when it is done with, even if it failed, while a lost connection leaves the
 * rest there for later.
 */
import { stat } from 'node:fs/promises';
import path from 'node:path';
import { partition, sumBy } from 'es-toolkit';
import type { LightroomUploadProgress, LightroomUploadResult } from '../../bridge/contract/lightroom.ts';
import { messageOf } from '../../common/base/errors.ts';
import { stayAwake } from '../stayAwake.ts';
import { type Destination, findDestination, getCatalogId } from './account.ts';
import { type LightroomUploadFile, uploadAsset } from './asset.ts';
import { UnreachableError } from './fetchWithRetry.ts';
import type { LightroomHost } from './host.ts';
import { isEnabled } from './settings.ts';
import { getPendingUploadQueue, queueRun } from './uploadQueue.ts';

interface Failure {
  readonly filePath: string;
  readonly message: string;
}

export async function uploadAssets(
  host: LightroomHost,
  filePaths: readonly string[],
  report: (progress: LightroomUploadProgress) => void,
): Promise<LightroomUploadResult> {
  if (!isEnabled()) return refused(filePaths, 'Lightroom sync is disabled');
  const { files, failures } = await prepareUploadFiles(filePaths);
  // With several unreadable files the first one's message stands for all of them. An empty list
  // has no failure and gets the general message.
  if (files.length === 0) return refused(filePaths, failures[0]?.message ?? 'No files to upload');

  let destination: Destination;
  try {
    destination = await findDestination(
      host,
      sumBy(files, ({ fileSize }) => fileSize),
    );
  } catch (error) {
    // Nothing of this run has been queued yet, so its files count as failed, except those that an
    // earlier upload left in the queue when the service can't be reached.
    const result = refused(
      pathsOf([...failures, ...files]),
      `Lightroom preflight failed: ${messageOf(error)}`,
    );
    return error instanceof UnreachableError ? withQueuedWaiting(result) : result;
  }

  using _awake = stayAwake();
  // Gets all the given paths as well as the readable ones, so that old entries for files that
  // can't be read any more leave the queue.
  using queue = queueRun(filePaths, pathsOf(files));
  // The `await` is needed: without it both `using` resources would be released while the files are
  // still being sent.
  return await sendInOrder(host, destination, {
    files,
    failures,
    removeFromQueue: queue.removeFromQueue,
    report,
  });
}

interface Run {
  readonly files: readonly LightroomUploadFile[];
  /** The files that could not be read. */
  readonly failures: readonly Failure[];
  removeFromQueue(filePath: string): void;
  report(progress: LightroomUploadProgress): void;
}

/** Uploads one file after the other. When a file fails, the next one follows. A lost connection ends the upload. */
async function sendInOrder(
  host: LightroomHost,
  destination: Destination,
  { files, failures: unreadable, removeFromQueue, report }: Run,
): Promise<LightroomUploadResult> {
  const failures = [...unreadable];
  const done: Record<'uploaded' | 'skipped', string[]> = { uploaded: [], skipped: [] };
  let brokenOff: { paths: string[]; message: string } | undefined;
  for (const [index, file] of files.entries()) {
    const { filePath } = file;
    report({ current: index + 1, total: files.length, fileName: path.basename(filePath) });
    try {
      // uploadAsset answers `uploaded` or `skipped`, which names the list to add to.
      done[await uploadAsset(host, destination, file)].push(filePath);
    } catch (error) {
      const message = messageOf(error);
      console.error(`[lightroom] Failed to upload ${filePath}:`, message);
      // The catalog is asked only after an UnreachableError. If it answers, even with a refusal,
      // the trouble lies with this file, and the next one follows.
      if (error instanceof UnreachableError && !(await isReachable(host))) {
        // Includes the current file: when the connection is lost at the second of three, the
        // second and third are waiting. The `break` also skips removeFromQueue, so they stay
        // queued.
        brokenOff = { paths: pathsOf(files.slice(index)), message };
        break;
      }
      failures.push({ filePath, message });
    }
    // Reached after a failure too, so a failed file is not sent again at the next start.
    removeFromQueue(filePath);
  }
  // A lost connection takes precedence over the failures of single files, of which the first is
  // told.
  const error = brokenOff?.message ?? failures[0]?.message;
  return {
    success: !brokenOff && failures.length === 0,
    uploadedCount: done.uploaded.length,
    skippedCount: done.skipped.length,
    failedPaths: pathsOf(failures),
    skippedPaths: done.skipped,
    waitingPaths: brokenOff?.paths ?? [],
    ...(error !== undefined && { error }),
  };
}

/** Tells a lost connection from a single upload that the service has broken off. */
const isReachable = (host: LightroomHost) =>
  getCatalogId(host).then(
    () => true,
    (error) => !(error instanceof UnreachableError),
  );

/** Counts files as waiting, not as failed, when an earlier upload has left them in the queue. */
function withQueuedWaiting(result: LightroomUploadResult): LightroomUploadResult {
  const queue = new Set(getPendingUploadQueue());
  // Splits the failed paths in their order, so each one ends up in exactly one of the two lists.
  const [waitingPaths, failedPaths] = partition(result.failedPaths, (filePath) => queue.has(filePath));
  return { ...result, waitingPaths, failedPaths };
}

/**
 * Does not reject over a file: a missing one, or a folder, becomes a failure, and the readable
 * files keep their order.
 */
async function prepareUploadFiles(filePaths: readonly string[]) {
  const files: LightroomUploadFile[] = [];
  const failures: Failure[] = [];
  for (const filePath of filePaths) {
    try {
      const status = await stat(filePath);
      if (!status.isFile()) throw new Error('Not a file');
      files.push({ filePath, fileSize: status.size, mtime: status.mtime });
    } catch (error) {
      // The path is part of the message because this may be the one error that the result tells.
      failures.push({ filePath, message: `${filePath}: ${messageOf(error)}` });
    }
  }
  return { files, failures };
}

const pathsOf = (files: readonly { filePath: string }[]) => files.map(({ filePath }) => filePath);

const refused = (filePaths: readonly string[], error: string): LightroomUploadResult => ({
  success: false,
  uploadedCount: 0,
  skippedCount: 0,
  failedPaths: [...filePaths],
  skippedPaths: [],
  waitingPaths: [],
  error,
});
