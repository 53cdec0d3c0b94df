import { stat } from 'node:fs/promises';
import path from 'node:path';
import { sumBy } from 'es-toolkit';
import type { LightroomUploadProgress, LightroomUploadResult } from '../../bridge/contract/lightroom.ts';
import { messageOf } from '../../common/base/errors.ts';
import { stayAwake } from '../stayAwake.ts';
import { type Destination, findDestination } from './account.ts';
import { type LightroomUploadFile, uploadAsset } from './asset.ts';
import type { LightroomHost } from './host.ts';
import { isEnabled } from './settings.ts';
import { queueRun } from './uploadQueue.ts';

interface Failure {
  readonly filePath: string;
  readonly message: string;
}

/** Sends the files one after another. The failure of one never stops the others. */
export async function uploadAssets(
  host: LightroomHost,
  filePaths: readonly string[],
  report: (progress: LightroomUploadProgress) => void,
): Promise<LightroomUploadResult> {
  if (!isEnabled()) return refused(filePaths, 'Lightroom sync is disabled');
  const { files, failures } = await prepareUploadFiles(filePaths);
  if (files.length === 0) return refused(filePaths, failures[0]?.message ?? 'No files to upload');

  let destination: Destination;
  try {
    destination = await findDestination(
      host,
      sumBy(files, ({ fileSize }) => fileSize),
    );
  } catch (error) {
    return refused(pathsOf([...failures, ...files]), `Lightroom preflight failed: ${messageOf(error)}`);
  }

  using _awake = stayAwake();
  using queue = queueRun(filePaths, pathsOf(files));
  const done: Record<'uploaded' | 'skipped', string[]> = { uploaded: [], skipped: [] };
  for (const [index, file] of files.entries()) {
    const { filePath } = file;
    report({ current: index + 1, total: files.length, fileName: path.basename(filePath) });
    try {
      done[await uploadAsset(host, destination, file)].push(filePath);
    } catch (error) {
      console.error(`[lightroom] Failed to upload ${filePath}:`, messageOf(error));
      failures.push({ filePath, message: messageOf(error) });
    }
    queue.removeFromQueue(filePath);
  }
  return {
    success: failures.length === 0,
    uploadedCount: done.uploaded.length,
    skippedCount: done.skipped.length,
    failedPaths: pathsOf(failures),
    skippedPaths: done.skipped,
    ...(failures[0] && { error: failures[0].message }),
  };
}

async function prepareUploadFiles(filePaths: readonly string[]) {
  const files: LightroomUploadFile[] = [];
  const failures: Failure[] = [];
  for (const filePath of filePaths) {
    try {
      const status = await stat(filePath);
      if (!status.isFile()) throw new Error('Not a file');
      files.push({ filePath, fileSize: status.size, mtime: status.mtime });
    } catch (error) {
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
  error,
});
