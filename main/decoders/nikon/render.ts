/*
 * Renders a NEF by letting the SDK helper write a temporary file, reading that file back and
 * removing it. Requests without a signal share a running render when they are equal; those with
 * one run alone, since aborting a shared render would end it for the others too.
 */
import { randomInt } from 'node:crypto';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { SingleFlight } from '../../../common/base/singleFlight.ts';
import { NIKON_RAW_NOT_SUPPORTED } from '../../../common/decoding/rawDecoding.ts';
import { getFFmpegPath, inTemporaryFolder, runHelper } from '../../programs/index.ts';
import { readHelperOutput } from '../files.ts';
import { type NikonRenderOptions, renderFlagsOf } from './renderOptions.ts';
import { askSdk } from './sdkHelper.ts';

interface RenderControl {
  /** A render that can be cancelled is shared with no other. */
  signal?: AbortSignal;
  isUrgent?: boolean;
  platform?: NodeJS.Platform;
}

const TIMEOUT_MS = 60_000;
/**
 * Matches the code as `0x3` or `0x00000003`, but not `0x30`, because of the word boundary.
 */
const CANNOT_OPEN = /OpenSession failed:\s*0x0*3\b/i;

const inFlight = new SingleFlight<Buffer | null>();

/** The bytes of a file that the SDK has rendered from a NEF. Null when it has not; see `reportErrors`. */
export function decodeViaNikonSDK(
  filePath: string,
  options: NikonRenderOptions = {},
  control: RenderControl = {},
): Promise<Buffer | null> {
  if (control.signal) return render(filePath, options, control);
  // Format and `reportErrors` are listed separately because the flags do not carry the format, and
  // `reportErrors` decides between null and a rejection.
  const key = JSON.stringify([filePath, options.format, options.reportErrors, renderFlagsOf(options)]);
  return inFlight.run(key, () => render(filePath, options, control));
}

async function render(
  filePath: string,
  options: NikonRenderOptions,
  { platform = process.platform, ...control }: RenderControl,
): Promise<Buffer | null> {
  const extension = extensionFor(options.format, platform);
  // Time and a random number keep the files of simultaneous renders apart.
  const target = path.join(
    tmpdir(),
    `kivo_nksdk_${Date.now()}_${randomInt(2 ** 47).toString(36)}${extension}`,
  );
  try {
    const args = [path.resolve(filePath), target, ...renderFlagsOf(options)];
    const answer = await askSdk(filePath, { command: 'decode', args, timeoutMs: TIMEOUT_MS, ...control });
    // The `await` matters: without it, `finally` would remove the file while it is still being
    // read.
    if (answer.status === 'done')
      return await (extension === '.bmp' ? asJpeg(target) : readHelperOutput(target));
    if (answer.status === 'not-run' || !options.reportErrors) return null;
    throw new Error(CANNOT_OPEN.test(answer.error) ? NIKON_RAW_NOT_SUPPORTED : answer.error);
  } finally {
    // `force` accepts a target that was never written. A failed removal is only logged, so it
    // cannot replace the result or the error of the render.
    await rm(target, { force: true, maxRetries: 5 }).catch((error) =>
      console.warn(`[nikon-sdk] could not remove ${target}:`, error),
    );
  }
}

function extensionFor(format: NikonRenderOptions['format'] = 'jpeg', platform: NodeJS.Platform): string {
  // On Windows, the default format gives `.bmp`, which `render` then passes through FFmpeg; raw16
  // stays `.raw16`. On macOS the default gives `.jpg` directly.
  if (platform === 'win32' && format !== 'raw16') return '.bmp';
  return format === 'jpeg' ? '.jpg' : `.${format}`;
}

function asJpeg(bitmap: string): Promise<Buffer | null> {
  return inTemporaryFolder('kivo_nksdk_', async (folder) => {
    const jpeg = path.join(folder, 'picture.jpg');
    const run = await runHelper(getFFmpegPath(), ['-y', '-i', bitmap, '-q:v', '2', jpeg], {
      timeoutMs: 15_000,
    });
    if (!run.ok) console.warn(`[nikon-sdk] no JPEG could be made: ${run.error}`);
    // The JPEG is read inside the callback, while the temporary folder is still in use. A failed
    // conversion gives null even when `reportErrors` is set.
    return run.ok ? readHelperOutput(jpeg) : null;
  });
}
