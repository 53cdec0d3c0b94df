// The large picture that a phone opens: the editor's stored one, else the file's own, quickly developed.
import { readFile, stat, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { omit } from 'es-toolkit';
import { hasErrorCode, messageOf } from '../../../common/base/errors.ts';
import { LruCache } from '../../../common/base/lruCache.ts';
import { normalizeQuarterTurns } from '../../../common/edit/geometry.ts';
import type { RemoteParams, RemotePreviewState } from '../../../common/remote/messages.ts';
import { getJpegDimensions } from '../../containers/index.ts';
import { buildNormalizedPreview, findEditedPreview, resolveNormalizedPreview } from '../../pictures/index.ts';
import { getFFmpegPath, inTemporaryFolder, runHelper } from '../../programs/index.ts';
import { askDisk } from '../../volumes/index.ts';
import {
  getRemoteSourceOrientationRotation90,
  readPersistedParams,
  readRemoteBaseRotation90,
  readRemoteParams,
} from '../editing/sessions.ts';
import { buildRemoteDevelopFilter, hasRemoteDevelopParams } from './developFilter.ts';

const DEVELOP_LIMIT_MS = 8000;

interface Picture {
  buffer: Buffer;
  state: RemotePreviewState;
}

/** A picture with the rotation and the quarter turns that it shows. */
export interface RemotePreview extends Picture {
  rotation: number;
  baseRotation90: number;
  sourceRotation90: number;
}

interface PreviewRequest {
  /** The whole frame, not straightened, over which the phone draws its crop box. */
  cropEditFrame: boolean;
  /** Tells that the phone has moved on. */
  signal: AbortSignal;
}

/**
 * Keyed by path, file version and filter text, so a changed file or another edit misses the cache
 * instead of getting an old picture.
 */
const developed = new LruCache<Buffer>(() => 12);

/** Null when the file has no preview. */
export async function readPreviewJpegResult(
  filePath: string,
  request: PreviewRequest,
): Promise<RemotePreview | null> {
  // The crop frame passes over the stored picture, since it has to be developed with the
  // straightening and crop size set on purpose below.
  const saved = request.cropEditFrame ? null : await readSavedEditedPreview(filePath);
  // The parameters must describe the pixels that are sent: the stored picture goes with the
  // persisted ones, a picture developed now with those of readRemoteParams.
  const params = saved ? readPersistedParams(filePath) : readRemoteParams(filePath);
  const shown = request.cropEditFrame ? { ...params, cropSize: 100, rotation: 0 } : params;
  // A base rotation of 0 counts as given. Only a missing one is looked up.
  const baseRotation90 = normalizeQuarterTurns(shown.baseRotation90 ?? readRemoteBaseRotation90(filePath));
  const sourceRotation90 = getRemoteSourceOrientationRotation90(filePath);

  // The filter gets only the turns beyond the source's own: base 3 over source 1 leaves 2, and
  // base 0 over source 1 leaves -1. The phone is told the full base rotation, not this difference.
  const toDevelop = { ...shown, baseRotation90: baseRotation90 - sourceRotation90 };
  const picture = saved ?? (await developPreview(filePath, toDevelop, request.signal));
  return picture && { ...picture, rotation: shown.rotation ?? 0, baseRotation90, sourceRotation90 };
}

/**
 * Describes pixels that are already turned, hence orientation 1. A JPEG whose size can't be read
 * counts as 0 by 0 and doesn't throw.
 */
export function previewStateForRenderedBuffer(jpeg: Buffer): RemotePreviewState {
  const { w: bufferW, h: bufferH } = getJpegDimensions(jpeg) ?? { w: 0, h: 0 };
  const upright = { sourceOrientation: 1, pixelsUpright: true };
  return omit(buildNormalizedPreview({ dataUrl: '', ...upright, bufferW, bufferH }), ['dataUrl']);
}

const uprightPicture = (buffer: Buffer): Picture => ({
  buffer,
  state: previewStateForRenderedBuffer(buffer),
});

async function readSavedEditedPreview(filePath: string): Promise<Picture | null> {
  // The editor may not have drawn this edit yet.
  const saved = await findEditedPreview(filePath);
  // A stored picture that can't be read, or is empty, counts as none, so the caller develops one
  // instead.
  const jpeg = saved && (await readFile(saved.path).catch(() => null));
  return jpeg?.length ? uprightPicture(jpeg) : null;
}

async function developPreview(
  filePath: string,
  params: RemoteParams,
  signal: AbortSignal,
): Promise<Picture | null> {
  // A request that was already given up doesn't touch the disk.
  const version = signal.aborted ? null : await versionOf(filePath);
  if (!version) return null;
  const { buffer, ...state } = await resolveNormalizedPreview(filePath);
  if (!buffer) return null;
  // With nothing to develop, FFmpeg is spared. A source orientation other than 1 still needs the
  // filter, even without any edit.
  if (!hasRemoteDevelopParams(params) && state.sourceOrientation === 1) return { buffer, state };

  const filter = buildRemoteDevelopFilter(params, state);
  const key = [filePath, version, filter].join('\n');
  const jpeg = developed.get(key) ?? (await renderRemoteDevelopPreview(buffer, filter, signal));
  // A failed, late or cancelled render falls back to the undeveloped picture. It isn't cached, so
  // the next request tries again.
  if (!jpeg) return { buffer, state };
  developed.set(key, jpeg);
  return uprightPicture(jpeg);
}

/** Null for a file that is not there, as on an ejected disk. */
async function versionOf(filePath: string): Promise<string | null> {
  try {
    const { size, mtimeMs } = await askDisk(filePath, () => stat(filePath));
    // Size and modification time stand for the content, which spares reading the file.
    return `${size} ${mtimeMs}`;
  } catch (error) {
    // Only a missing file means no preview. Other disk errors go up to the caller.
    if (hasErrorCode(error, 'ENOENT', 'ENOTDIR')) return null;
    throw error;
  }
}

/** Null when it fails. */
async function renderRemoteDevelopPreview(
  jpeg: Buffer,
  filter: string,
  signal: AbortSignal,
): Promise<Buffer | null> {
  try {
    return await inTemporaryFolder('kivo_remote_', async (folder) => {
      const [input, output] = [path.join(folder, 'in.jpg'), path.join(folder, 'out.jpg')];
      await writeFile(input, jpeg);
      // The filter does all the turning, whatever the JPEG's own tag says.
      const reading = ['-hide_banner', '-loglevel', 'error', '-noautorotate', '-i', input];
      const writing = ['-vf', filter, '-frames:v', '1', '-q:v', '3', '-y', output];
      const run = await runHelper(getFFmpegPath(), [...reading, ...writing], {
        timeoutMs: DEVELOP_LIMIT_MS,
        signal,
      });
      // Thrown so that a failed run ends in the catch below, which logs it and returns null.
      if (!run.ok) throw new Error(run.error);
      const result = await readFile(output);
      return result.length > 0 ? result : null;
    });
  } catch (error) {
    // A render that was cancelled is expected to fail, so it isn't logged.
    if (!signal.aborted) console.warn('[remote-develop] preview render failed:', messageOf(error));
    return null;
  }
}
