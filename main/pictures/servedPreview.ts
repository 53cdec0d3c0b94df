// Large previews reach the pages through our scheme, as "<address of the file>?preview=<version>".
// With "&upright" behind it, the pixels are turned and mirrored as the file's orientation says.
import { stat } from 'node:fs/promises';
import path from 'node:path';
import { messageOf } from '../../common/base/errors.ts';
import { extensionOf, STILL_RAW_EXTENSIONS } from '../../common/library/mediaKinds.ts';
import type { PreparedPreview } from '../../common/library/preview.ts';
import { isLibraryPath, readPreviewMemoryCache, writePreviewMemoryCache } from '../store/index.ts';
import { filePathIn } from '../video/index.ts';
import { askDisk, isDiskSilent } from '../volumes/index.ts';
import { failureMeantBy } from './failure.ts';
import { resolveNormalizedPreview } from './largePreview.ts';
import { openPicture } from './openPicture.ts';
import { turnUpright } from './uprightness.ts';

/** Makes the large preview of a still, so that its address answers at once, or says why there is none. */
export async function preparePreview(filePath: string): Promise<PreparedPreview> {
  const file =
    isLibraryPath(filePath) && (await askDisk(filePath, () => stat(filePath)).catch(() => undefined));
  if (!file) return { ok: false, failure: isDiskSilent(filePath) ? 'silent' : 'missing' };
  try {
    const { buffer, error, overlayTransform: _, ...geometry } = await resolveNormalizedPreview(filePath);
    if (buffer) return { ok: true, version: `${file.size}-${file.mtimeMs}`, ...geometry };
    if (isDiskSilent(filePath)) return { ok: false, failure: 'silent' };
    const isRaw = STILL_RAW_EXTENSIONS.includes(extensionOf(path.basename(filePath)));
    return { ok: false, failure: isRaw ? 'noPreview' : failureMeantBy(error ?? '') };
  } catch (error) {
    console.warn(`[preview] ${filePath}:`, error);
    return { ok: false, failure: failureMeantBy(messageOf(error)) };
  }
}

/** Null for a request that is not about a preview. */
export function answerPreviewRequest({ url }: Request): Promise<Response> | null {
  return new URL(url).searchParams.has('preview') ? servePreview(url) : null;
}

/** Pages read the pixels, and keep the pictures themselves: a copy in the browser's cache would only cost time. */
const HEADERS = { 'access-control-allow-origin': '*', 'cache-control': 'no-store' };

async function servePreview(url: string): Promise<Response> {
  const filePath = filePathIn(url, process.platform);
  if (!isLibraryPath(filePath)) return new Response(null, { status: 403, headers: HEADERS });
  try {
    const jpeg = await previewJpeg(filePath, new URL(url).searchParams.has('upright'));
    if (jpeg)
      return new Response(ReadableStream.from([jpeg]), {
        headers: { ...HEADERS, 'content-type': 'image/jpeg', 'content-length': String(jpeg.length) },
      });
  } catch (error) {
    console.warn(`[preview] ${filePath}:`, error);
  }
  return new Response(null, { status: 404, headers: HEADERS });
}

async function previewJpeg(filePath: string, wantsUpright: boolean): Promise<Buffer | null> {
  const { buffer, pixelsUpright, sourceOrientation } = await resolveNormalizedPreview(filePath);
  if (!buffer || !wantsUpright || pixelsUpright) return buffer;

  const version = await askDisk(filePath, () => stat(filePath));
  const key = `${filePath}?upright`;
  const known = readPreviewMemoryCache(key, version);
  if (known) return known.buffer;
  const picture = await openPicture(buffer, { failOn: 'none' });
  const turned = await turnUpright(picture, sourceOrientation)
    .keepIccProfile()
    .jpeg({ quality: 95, optimiseCoding: false })
    .toBuffer();
  writePreviewMemoryCache(key, version, turned, true);
  return turned;
}
